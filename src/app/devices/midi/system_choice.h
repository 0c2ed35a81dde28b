#pragma once

#include <memory>

#include "engine/playback/midi/asks.h"

class MIDI_SYS;

// Which MIDI system there is, from the program's start to its end.

inline MidiSystemID gPrefMIDISystemID = kMidiSystemNotChosen;
inline bool gLaunchMIDISetupDialogAtAppStartup = false;  // no system had been chosen yet
inline bool gUsePitchRec = false;

bool InitMIDI();
void ExitMIDI();

bool MIDISystemAvailable(MidiSystemID id);
// False, after telling the person, when it can't start: then there is none.
bool SetMIDISystem(MidiSystemID id);
// Ends the present one first. Null leaves none.
void InstallMIDISystem(std::unique_ptr<MIDI_SYS> system);
