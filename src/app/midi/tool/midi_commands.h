#pragma once

#include "platform/windows/menus.h"

inline constexpr int16_t kMidiToolMenu = 405;
inline constexpr platform::Command kShowOnlyPicked = platform::command("MIss");  // only in the MIDI window

// The MIDI tool's commands. False for any other.
bool MIDICommand(platform::Command code);
void AdjustMIDIToolMenu(platform::Menu& menu);
// Says what the commands work on.
void DisplayMidiMessage();
