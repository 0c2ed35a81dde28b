#pragma once

#include "platform/windows/menus.h"

inline constexpr int16_t kMidiToolMenu = 405;
// Only in the MIDI window.
inline constexpr platform::Command kShowOnlyPicked = platform::command("MIss"),
                                   kEditNote = platform::command("MIen"),
                                   kPlayStaff = platform::command("MIpl");
inline constexpr platform::Command kClearMidi = platform::command("MIcl");

// The MIDI tool's commands. False for any other.
bool MIDICommand(platform::Command code);
void AdjustMIDIToolMenu(platform::Menu& menu);
// Says what the commands work on.
void DisplayMidiMessage();
