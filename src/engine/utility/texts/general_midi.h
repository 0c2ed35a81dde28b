#pragma once

#include <string>

// What General MIDI calls its sounds; empty where it has no name.

// Programs count from 0.
std::string GetGeneralMidiPatchName(int program);
// Kits count from 1, as a person reads programs; 0 is the first one too.
std::string GetGeneralMidiDrumKitName(int kit);
// Of what a program chooses on the channel of the drums, or on another one.
std::string NameOfGeneralMidiSound(int program, bool drums);

inline constexpr int kFirstGuitarProgram = 24, kLastGuitarProgram = 31;
