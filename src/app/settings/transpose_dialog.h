#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

// Asks how far music is to move, beginning with what was last confirmed. One of the two results is 0: the
// other one is a number of scale steps, or a chromatic_interval. After Cancel they are those confirmed last.
// Without `keep_originals` the person isn't asked whether the old notes stay.
bool TransposeDialog(WindowRef parent, int16_t& diatonic, int16_t& chromatic, bool* keep_originals);
// Begins with the values that it is given.
bool ForcedTransposeDialog(WindowRef parent, int16_t& diatonic, int16_t& chromatic, bool* keep_originals,
                           bool is_diatonic);

// Any interval, by its number: a third is 2 steps. The alteration, in semitones, counts from major or
// perfect.
bool IntervalDialog(WindowRef parent, int16_t& steps, int16_t* alteration);
