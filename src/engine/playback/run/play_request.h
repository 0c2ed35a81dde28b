#pragma once

#include <cstdint>

#include "engine/playback/packets/play_packet.h"
#include "engine/playback/settings/play_defaults.h"
#include "engine/records/staff_lists.h"
#include "engine/score/time/time_range.h"

class PLAYFILE;

// Count-off and metronome of a run.
struct PLAYBACK_DATA {
    bool recording = false;  // whose click settings count
    bool clicking = false;   // on every beat
    int16_t countoffMeasures = 0;
    bool countoffPlaying =
        false;                  // else those pass in silence; it also counts the beats before a start point
    bool beatCallback = false;  // the run sounds its clicks itself; else OrvenaCallBacks.beat is the caller's
};

// What is to be played, and how. As it stands: the whole score, live.
struct PlayRequest {
    MEASPOINT start{1, 0};
    int16_t startPass = 1;
    MEASPOINT end{};      // no longer played; measure 0: the end of the score
    int16_t endPass = 0;  // 0: the first that is reached
    uint16_t staves = kStudioStaves;

    PLAYMODE mode = kPlayLive;
    PLAYFILE* file = nullptr;  // with its name, for the modes that write one
    ExpressionState expressions = kChaseExpressions;
    uint16_t performanceFlags = kPerformanceFlags;
    bool midiData = true;
    bool tempoChanges = true;
    bool sendPatches = true;
    bool adjustPickup = false;   // leave out the silence before a pickup
    bool updateCounter = false;  // send notices::playback_counter_due
    int16_t echoStaff = 0;       // its notes are logged twice
    PLAYBACK_DATA clicks{};
};
