#pragma once

#include <cstdint>
#include <span>

#include "engine/playback/settings/record_settings.h"
#include "engine/records/units.h"

class ScrbList;

// What was played on a keyboard is divided between two staves.

// Moves the notes of the lower staff into a list of their own: those below a key, those of the left hand, or
// those of all channels but one, which `copy` gives to both. Beats go to both. `elapsed` is the time from the
// start of the transcription to that of the measure.
void split(SPLIT_TYPE type, int16_t key_or_channel, ScrbList& notes, ScrbList& lower, ODU elapsed, bool copy);

struct SPLITINFO {
    int16_t key = 0;
    uint32_t noteFlags = 0;
    ODU end;
    int16_t index = 0;  // of its record
};

// How many of a chord's notes, ordered from the lowest, the left hand plays. The hands then hold them, and
// RightHandPos and LeftHandPos follow.
int16_t nbpnos(std::span<const SPLITINFO> chord, ODU start, ODU elapsed);

// The hands let go.
void killhands();
