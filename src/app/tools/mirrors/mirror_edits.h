#pragma once

#include <cstdint>

struct TMXMUSICPOINT;

// What the mirror tool does to one layer of a cell. Each asks the person, is one undoable step and has its
// result shown.

// What a layer of a cell holds.
enum class CellMusic { kMirror, kNothing, kPlaceHolder, kEntries };
CellMusic MusicOfCell(int16_t staff, int16_t measure, uint16_t* frame = nullptr);

// Opens the dialog that fits what is there; `attributes`: of a mirror, what it does to its entries.
void EditCellMusic(int16_t staff, int16_t measure, bool attributes);
// Mirrors of the selected measures from this place on. Whether any was made.
bool MMCopyMirror(const TMXMUSICPOINT& to);
