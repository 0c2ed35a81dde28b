#pragma once

#include <array>
#include <cstdint>

#include "engine/records/note.h"
#include "engine/records/units.h"

struct ARTICULATION;
struct TENTRY;
struct TIMESIG;

// How a note is played, against how it is written.
struct PLAYDELTA {
    ODU start, duration;  // added to its start, and to its end
    int16_t velocity = 0;
    int16_t velocityPercent = 0;  // above 100
    int16_t key = 0;
};
using EntryDeltas = std::array<PLAYDELTA, kMostNotes>;

// The notes of a chord get values between those for the bottom and the top one.
void PlayArticulation(const ARTICULATION& articulation, const TENTRY& entry, EntryDeltas& deltas);

// What starts or ends on a division of a beat does so later. 1024 is a triplet feel.
void PlaySwing(int16_t swing, const TIMESIG& metre, const TENTRY& entry, EntryDeltas& deltas);

enum BeatType : int16_t { kOffBeat = 0, kFirstBeat = 8, kOtherBeat = 16, kBeatDivision = 32 };
// `division` gets how far behind its beat the last division lies that was looked at.
BeatType GetBeatType(ODU position, const TIMESIG& metre, ODU& division);
