#pragma once

#include <cstdint>

// A MIDI message that a person plays as a sign to a recording: a tap, the start, or another length of taps.
struct FLOWMARKS {
    int16_t virtChan = 0;  // only shown: the status byte has the channel that counts
    uint8_t status = 0, data1 = 0;
    uint8_t data2 = 0;               // 0 means the release of a key or pedal, all else the press
    int16_t beatLength = 1024;       // ODU from tap to tap
    int16_t resolution = 256;        // ODU; the shortest note between them
    int16_t resolutionIsChosen = 0;  // else a recording goes by the settings of quantization
    bool operator==(const FLOWMARKS&) const = default;
};
static_assert(sizeof(FLOWMARKS) == 12);
