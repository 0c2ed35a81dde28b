#include "app/mixer/transport/asks.h"

// Nothing records yet, and nothing listens to MIDI input: the buttons for it are dim.
bool CanRecord() { return false; }
void EngageFlowtake(bool) {}
bool CanListenToMidi() { return false; }
void ListenDialog(WindowRef, int16_t, const std::function<bool()>&) {}
std::optional<MIDIPACKET> ListenMIDINote(WindowRef, int16_t) { return {}; }
std::optional<MIDIPACKET> ListenMIDIEvent(WindowRef) { return {}; }

// There are no movies yet.
bool IsMovieSynced() { return false; }
void MovieGoToTime(int32_t) {}
bool SetMovieSync(bool) { return false; }
