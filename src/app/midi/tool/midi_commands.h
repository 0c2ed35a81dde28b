#pragma once

#include "platform/windows/menus.h"

inline constexpr int16_t kMidiToolMenu = 405;

// The MIDI tool's commands. False for any other.
bool MIDICommand(platform::Command code);
void AdjustMIDIToolMenu(platform::Menu& menu);
// Says what the commands work on.
void DisplayMidiMessage();
