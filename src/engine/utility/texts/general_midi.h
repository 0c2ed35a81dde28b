#pragma once

#include <string>

// What General MIDI calls its sounds; empty where it has no name.

// Programs count from 0.
std::string GetGeneralMidiPatchName(int program);
// Kits count from 1, as a person reads programs; 0 is the first one too.
std::string GetGeneralMidiDrumKitName(int kit);
