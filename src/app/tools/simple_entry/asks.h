#pragma once

#include <cstdint>

// ---- app/devices

// Whether notes can come from anywhere: a device that is mapped to channels, or the microphone.
bool HaveMidiInputs();
// The time that a packet from a device gets if it arrives now.
int32_t MidiInputTime();
// The keyboard sounds as this staff does in the layer.
void SetSmartMidiThruVirtChannel(int16_t staff, int16_t layer);
