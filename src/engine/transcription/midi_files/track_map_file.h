#pragma once

#include <optional>

#include "engine/transcription/midi_files/track_slots.h"
#include "engine/utility/errors.h"
#include "engine/utility/files/file_object.h"

// Track maps as files: which tracks go to which staves, to be used for other MIDI files.

// Either all of the slots or, with a reason, none.
struct TrackMapRead {
    ORVENA_ERROR error = 0;
    TrackSlots slots;
};
TrackMapRead ReadTrackMap(ORVENAFILE& file);
// The old file stays whole until the new one is.
ORVENA_ERROR WriteTrackMap(ORVENAFILE& file, const TrackSlots& slots);
