#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <utility>

#include "app/dialogs/handle.h"
#include "engine/playback/midi/packet.h"

// Dialogs in which a person plays what else would be typed. While one is open the input queue is its own.

// Each asks for something else, and listens as its caller says.
enum ListenDialogID : int16_t {
    kListenForAnything = 10001,
    kListenForController = 10003,
    kListenForNote = 10004,
    kListenForStringChannel = 10005,
    kListenForContinuousData = 10006,
    kListenForInputFilter = 2215,
};

// Shows the dialog and calls `hear` for as long as it is open, to take what has come in (Rcv) and answer
// whether that is enough. False when the person cancels, or when MIDI can't be started, which she is told.
bool ListenDialog(WindowRef parent, ListenDialogID dialog, const std::function<bool()>& hear);

// The next message of any kind but real time; nothing when the person cancels.
std::optional<MIDIPACKET> ListenMIDIEvent(WindowRef parent);
// The next key pressed.
std::optional<MIDIPACKET> ListenMIDINote(WindowRef parent, ListenDialogID dialog = kListenForNote);
// Two keys, one after the other, in the order played.
std::optional<std::pair<MIDIPACKET, MIDIPACKET>> ListenFilter(WindowRef parent);
// The semitones between two keys.
std::optional<int16_t> ListenHandWidth(WindowRef parent);
