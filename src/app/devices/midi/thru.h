#pragma once

#include <cstdint>

// MIDI thru: what comes in goes out again, on a channel that these settings choose.

enum MIDI_THRU_TYPE : int16_t {
    kThruOff = 0,
    kThruByTable = 1,
    kThruOnOwnChannel = 2,
    kSmartThru = 3,  // as the staff sounds on which the person works
    kThruOnFixedChannel = 4,
};

MIDI_THRU_TYPE GetMidiThruType();
void SetMidiThruType(MIDI_THRU_TYPE type);
inline bool UseMidiThru() { return GetMidiThruType() != kThruOff; }

// Where input on a virtual channel is heard.
int16_t GetMidiEchoVirtChannel(int16_t input);

// Inputs from 0 to 127.
int16_t GetMidiEchoTableVirtChannel(int16_t input);
void SetMidiEchoTableVirtChannel(int16_t input, int16_t echo);
uint8_t GetFixedEchoVirtChannel();
void SetFixedEchoVirtChannel(uint8_t echo);

// Smart thru sounds as this staff does in the layer: for one input channel, or for kEveryChannel.
void SetSmartMidiThruVirtChannel(int16_t staff, int16_t layer, int16_t input);
