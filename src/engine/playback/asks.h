#pragma once

// What playback needs of the rooms above; for the MIDI system see midi/asks.h. Main thread only.

// ---- app/devices

bool GetUseVirtualInstruments();
