#pragma once

#include <cstdint>

#include "engine/records/region.h"
#include "engine/records/units.h"

struct DefaultTempo {
    int16_t beatsPerMinute = 96;
    ODU beat = kQuarterNote;
    bool operator==(const DefaultTempo&) const = default;
};

// What a document plays: measures and offsets of two places, and at which pass of the repeats they are meant.
struct KCPlaybackSettings {
    TMXMUSICPOINT m_stMeasPoint{0, 0, 1, 0}, m_enMeasPoint{0, 0, 32767, 0};
    int16_t m_stPass = 1, m_enPass = 1;
    int16_t m_nVelocity = 64;
    int32_t m_nPlaybackMode = 0;  // 1: from the leftmost measure that the view shows
    bool operator==(const KCPlaybackSettings&) const = default;
};

// The click of the metronome: a MIDI message each for its start and its end.
struct FLOWCLICK {
    int16_t channel = 9;     // virtual channel
    int16_t duration = 500;  // ms
    uint8_t on[3] = {0x90, 37, 127};
    uint8_t reserved = 0;
    uint8_t off[3] = {0x80, 37, 0};
    uint8_t reserved2 = 0;
    bool operator==(const FLOWCLICK&) const = default;
};
static_assert(sizeof(FLOWCLICK) == 12);

// On the first beat of a measure, and on the others.
enum FLOWCLICK_TYPE : int16_t { kFirstBeatClick = 0, kOtherBeatClick = 1, kClickTypes = 2 };
inline constexpr FLOWCLICK StdFlowClicks[kClickTypes] = {{}, {.duration = 250, .on = {0x90, 37, 100}}};

// Which clicks sound: notes, or MIDI messages of any kind; and where.
enum FLOWCLICK_DATA_TYPE : int16_t { kClickIsNote = 0, kClickIsMidiData = 1 };
enum CLICK_SOURCE_TYPE : int16_t { kClickOnChannel = 0, kClickFromProgram = 1 };

// What a document keeps of its playback beside the options.
struct PLAYDEFS {
    int32_t timeCodeStart = 0;  // ms
    int16_t cleared = 0;
    int16_t expressionState = 0;
    uint16_t timeCodeType = 3;
    uint16_t flags = 0x0CB3;
    int32_t movieStartInMovie = 0, movieStartInDocument = 0;  // ms
    int32_t reserved = 0;
    bool operator==(const PLAYDEFS&) const = default;
};
static_assert(sizeof(PLAYDEFS) == 24);
