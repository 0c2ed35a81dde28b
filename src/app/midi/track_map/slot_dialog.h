#pragma once

#include "app/dialogs/handle.h"
#include "engine/transcription/midi_files/track_slots.h"

// Edits one slot of a track map: its tracks, and its staves. `number` counts from 1; `tracks` is how many the
// file has. False, and nothing changes, when that is cancelled.
bool EditTrackSlot(WindowRef parent, MIDI_TRKSLOT& slot, int number, int tracks);
