#pragma once

#include <cstdint>
#include <memory>
#include <optional>

class MIDI_IN_DEV;
class MIDI_SYS;

// What the MIDI system needs of the devices that join it.

// ---- ports

// Looks for the machine's MIDI service; `sign_in` joins it.
bool SetupCoreMIDIService(bool sign_in);
void DisposeCoreMIDIService();
bool HaveMidiPortService();
// The system with the ports that the settings name; null when it can't start.
std::unique_ptr<MIDI_SYS> MakePortSystem();

// ---- pitch recognition

// Null: there is none.
std::unique_ptr<MIDI_IN_DEV> MakePitchRecDevice(MIDI_SYS& owner);
void EnablePitchRec(bool on);
// On the clock thread, under the MidiLock.
void PitchRecReceive(MIDI_IN_DEV& device);
void DisposePitchRecService();

// ---- movies

// While a movie leads the music: its time on the MIDI clock. Any thread, under the MidiLock.
std::optional<int32_t> MidiTimeOfMovie(int32_t own_time);
