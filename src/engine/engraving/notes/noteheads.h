#pragma once

#include <cstdint>
#include <span>

#include "engine/records/fonts.h"
#include "engine/records/units.h"

class EKeySig;
class LTGRAF;
struct ENTRYBOUNDRECTS;
struct EntryPass;
struct STEMCONNECT;
struct TENTRY;

// Of a note or a rest, by its duration: a code in the music font.
uint16_t GetNoteheadChar(const TENTRY& entry);

// Of the staff, before a note's own one.
ORVENAFONT NoteheadFont(const TENTRY& entry);

// Fills what drawing needs of each note (NOTEINFO: head, width, size, where stems meet it) and the places of
// the stems.
void set_STROKES(TENTRY& entry, const EKeySig& key);
void SetStrokeExtra(LTGRAF& frame, int16_t first, int16_t last, const EKeySig& key);
void SetStrokeExtra(LTGRAF& frame, const EKeySig& key);

// Those before the first one without a character.
size_t CountDefinedStemConnections(std::span<const STEMCONNECT> table);

// Puts each note on its side of the stem; answers their right edge.
OVPU UpdateNoteStemInfo(TENTRY& entry);

// Draws the notes of an entry with their ledger lines, and gathers its ties. Answers the smallest x of a
// note.
OVPU doent(LTGRAF& frame, int16_t entry, const EntryPass& pass, ENTRYBOUNDRECTS& drawn);

// So many ledger lines beside a notehead of this width, each a step further away from a line of the staff.
void doledg(int16_t lines, OVPU staff_line, OVPU step, OVPU x, OVPU width);

void DrawRest(const TENTRY& entry, OVPU y);
