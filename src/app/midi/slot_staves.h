#pragma once

#include <cstddef>

#include "engine/transcription/midi_files/track_slots.h"

// Which instruments new staves can share: in a new document those of their channel, which it made itself;
// else only those that sound like theirs.
enum class SharedInstruments { kOfChannel, kOfSound };

// Appends the staves of the slots to the score, those of one slot as a group, and gives them instruments if
// the settings ask for that. The slots behind so many staves go.
void CreateStavesOfSlots(TrackSlots& slots, const MidiTracks& tracks, size_t most_staves,
                         SharedInstruments shared = SharedInstruments::kOfChannel);
