#pragma once

#include <cstdint>

// Shows a staff from a measure on, and below it the data of the MIDI tool's view as a graph. A person picks
// notes or stretches of time there, and the tool's commands edit those. Returns when the window is closed.
void midi_window(int16_t staff, int16_t measure, bool one_measure);
