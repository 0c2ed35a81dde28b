#include "app/devices/asks.h"
#include "app/devices/midi/midi_system.h"

// There are no MIDI ports yet.
bool SetupCoreMIDIService(bool) { return false; }
void DisposeCoreMIDIService() {}
bool HaveMidiPortService() { return false; }
std::unique_ptr<MIDI_SYS> MakePortSystem() { return nullptr; }

// The bundle's pitch recognition is no input device yet.
std::unique_ptr<MIDI_IN_DEV> MakePitchRecDevice(MIDI_SYS&) { return nullptr; }
void EnablePitchRec(bool) {}
void PitchRecReceive(MIDI_IN_DEV&) {}
void DisposePitchRecService() {}

// There are no movies yet.
std::optional<int32_t> MidiTimeOfMovie(int32_t) { return {}; }
void StartMovieWithMusic(int32_t) {}
