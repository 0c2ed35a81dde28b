#pragma once

#include <cstdint>
#include <memory>
#include <string>

class MIDI_IN_DEV;
class MIDI_SYS;

// The microphone as a MIDI input. For the main thread, holding no MidiLock, unless told otherwise.

// Notes outside are dropped.
inline int16_t gMidiNoteRangeMin = 0, gMidiNoteRangeMax = 127;

// Makes the recogniser unless it is there. False without the bundle, or without a sound input.
bool InitializePitchRecService();
void DisposePitchRecService();
void EnablePitchRec(bool on);

std::unique_ptr<MIDI_IN_DEV> MakePitchRecDevice(MIDI_SYS& owner);
// On the clock thread, under the MidiLock.
void PitchRecReceive(MIDI_IN_DEV& device);

// While it listens: to what, and how loud that is, from 0 to 127. Else empty and 0.
std::string PitchRecInputName();
int32_t PitchRecLevel();
