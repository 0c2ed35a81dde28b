#pragma once

#include <cstdint>

class EKeySig;
struct ENOTE;
struct FETCH_TCD_PARAMS;
struct TENTRY;

// Gives a note the accidental, or moves it by the half step, that the SimpleMode bits name; on a percussion
// staff it becomes the next instrument above or below. `entry` holds the note, or is null. Whether it
// changed.
bool DoSimpleEntryAccidentalTask(ENOTE& note, uint32_t modes, const EKeySig& key,
                                 const FETCH_TCD_PARAMS& params, TENTRY* entry);
