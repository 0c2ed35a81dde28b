#pragma once

#include <cstdint>

// ---- app/devices

// Whether what is played on the MIDI keyboard is entered at the caret from now on.
void SetSimpleEntryListens(bool to_midi);
// The keyboard sounds as this staff does in the layer.
void SetSmartMidiThruVirtChannel(int16_t staff, int16_t layer);
