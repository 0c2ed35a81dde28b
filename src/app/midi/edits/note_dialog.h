#pragma once

#include <cstdint>

#include "engine/records/region.h"

// Asks how a single note is to be played, and stores that as one step. `moment` is a region that holds its
// start, `key` its MIDI key. False after Cancel.
bool EditMidiNote(const TMXREGION& moment, int32_t entry, int16_t note_id, int16_t key);
