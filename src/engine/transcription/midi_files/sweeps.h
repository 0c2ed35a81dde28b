#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "engine/records/midi_patch.h"
#include "engine/transcription/midi_files/track_slots.h"

// What a MIDI file holds beside its notes, a measure at a time. Metres are those of its first track.

// Stores a change of tempo, given in microseconds to the quarter note.
void mfT_tdial(ODU position, int32_t microseconds, int16_t measure);
void SweepForTempo(const MidiTracks& tracks, const MeasureTicks& measure);

// The first sound one before the measure's end. It can also change how the file's quarters are written.
std::optional<TIMESIG> SweepForTimeSigs(const MidiTracks& tracks, MeasureTicks& measure);
// The first track's key before the measure's end. Many programs name it beside the notes alone: without one
// it is that of another track, of which transposing instruments can have their own, that suits the music
// best.
std::optional<uint16_t> SweepForKeyEvents(const MidiTracks& tracks, const MeasureTicks& measure);
// Many files name minor keys as their relative major ones: the music tells, from this measure on until the
// file names another key.
uint16_t WithModeOfMusic(uint16_t key, const MidiTracks& tracks, const MeasureTicks& measure);

// How often C, C sharp and so on are struck, but for drums.
using KeyStrikes = std::array<int32_t, 12>;
KeyStrikes amass_kstrikes(const MidiTracks& tracks, Tick limit);
// The major key that suits them best; unless forced, the current one as long as it has them all.
uint16_t infer_key(uint16_t current, const KeyStrikes& strikes, bool force);

// Appends syllables to the verses, each track's to the verse of its number, and to the list.
void SweepForLyrics(const MidiTracks& tracks, const MeasureTicks& measure, const MIDI_TRKSLOT& slot,
                    std::vector<LYRICINFO>& lyrics);

// Stores controllers, patches, pressure and the pitch wheel on the slot's first staff. With
// `without_first_patch` the sound that is chosen at the file's very start is left to the instrument.
void SweepForExpressions(const MidiTracks& tracks, const MeasureTicks& measure, const MIDI_TRKSLOT& slot,
                         bool without_first_patch);
// That sound.
std::optional<TMX_PATCH> InitialPatchSweep(const MidiTracks& tracks, const SourceTrack& source);

// The document's time code begins where the file's does.
void SweepForTimeCode(const MidiTracks& tracks);
