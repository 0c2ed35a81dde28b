#pragma once

#include <cstdint>

class IMTRACKER;
enum HILITE_TYPE : int32_t;

// ---- marks on the current page; false when the thing isn't there

bool HiliteEntry(int16_t staff, int16_t measure, int32_t entry, HILITE_TYPE type);
bool HiliteNote(int16_t staff, int16_t measure, int32_t entry, int16_t note_id, HILITE_TYPE type);
void HiliteAudioClip(int16_t staff, int16_t clip, HILITE_TYPE type);

// ---- the cell that tools work in, by its index on the current page; -1 = none

int16_t GetCurrentIMT(IMTRACKER* out);
int16_t SetCurrentIMT(int16_t index);  // -1 for a bad index

// ---- which cells the passes of simple entry draw

void SetSimpleEntryDrawFlags(bool on);
void SetSimpleEntryDrawFlag(int16_t staff, int16_t measure, bool on);
