#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "app/dialogs/handle.h"
#include "engine/playback/midi/packet.h"

// What the playback controls and their dialogs need of the rooms above.

// ---- app/midi

bool CanRecord();
void EngageFlowtake(bool from_controls);

bool CanListenToMidi();
// Shows the dialog of this id and asks `heard_enough` again and again, until that or the person ends it.
void ListenDialog(WindowRef parent, int16_t dialog, const std::function<bool()>& heard_enough);
// The next note, or message of any kind, that comes in; nothing when the person cancels.
std::optional<MIDIPACKET> ListenMIDINote(WindowRef parent, int16_t dialog);
std::optional<MIDIPACKET> ListenMIDIEvent(WindowRef parent);

// ---- app/devices

// Whether a movie goes with the music. Its times are ms from the top of the score.
bool IsMovieSynced();
void MovieGoToTime(int32_t time);
// Answers whether it was on.
bool SetMovieSync(bool on);
