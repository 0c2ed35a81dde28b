#pragma once

#include "app/dialogs/handle.h"
#include "engine/transcription/midi_files/track_slots.h"

// Asks how the notes of a slot are divided between staves, or which keys of its tracks they are. False, and
// nothing changes, when that is cancelled, or when this kind of split has nothing to ask.
bool DPatch2Split(WindowRef parent, SlotSplit type, MIDI_TRKSLOT& slot);
// "2:10" for a track and its channel, or "2:All".
std::string NameOfSource(const SourceTrack& source);
