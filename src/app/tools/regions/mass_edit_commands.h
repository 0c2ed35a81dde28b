#pragma once

#include <cstdint>

struct TMXMUSICPOINT;
struct TMXREGION;

// Commands that change music in bulk. Each asks what it needs to know, is one undoable step and has its
// result shown. They answer false, and nothing has changed, when they were cancelled, failed or had nothing
// to work on. Those that only menus start are reached by their codes, with DoMenuCommand.

// Without asking; the values are those of TransposeDialog.
bool TransposeSelection(int16_t diatonic, int16_t chromatic, bool keep_originals);

bool MMEditClear(const TMXREGION& region);
bool MMEditDeleteMeas(const TMXREGION& region);
bool MMEditInsMeas(const TMXMUSICPOINT& before);
bool MMEditAddMeas();
