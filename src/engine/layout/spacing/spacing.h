#pragma once

#include <cstdint>

#include "engine/records/units.h"

struct LAYOUT_OPTIONS;
struct TMXREGION;

// Music spacing decides where the notes of a measure stand and how wide the measure wants to be, over all
// staves of the current part. Its result is the measure's beat chart (engine/score/measures/beat_chart.h) and
// width; filling lines stretches both. Entries stay as they are, but for offsets that are to be cleared.

// Whether edits space the music anew.
inline bool AutoMusicSpacing = true;

// What spacing changed; 0 when everything stood as it should.
enum SpacingResult : uint16_t {
    kWidthsChanged = 1,     // lines may break elsewhere
    kPositionsChanged = 2,  // notes of a measure stand elsewhere
};

// Whole measures, all staves, whatever AutoMusicSpacing says. By notes: each moment has room of its own; by
// beats: time runs evenly within a beat.
uint16_t ApplyNoteSpacing(const LAYOUT_OPTIONS& options, const TMXREGION& region);
uint16_t ApplyBeatSpacing(const LAYOUT_OPTIONS& options, const TMXREGION& region);
// One measure. Offsets made by hand stay.
uint16_t SpaceMeasure(int16_t measure, const LAYOUT_OPTIONS& options, bool by_beats = false);
// The notes of a measure stand by their time alone, and its width only keeps within the limits.
void SpaceMeasureByTime(int16_t measure, const LAYOUT_OPTIONS& options);

// After an edit, when AutoMusicSpacing is on: the current part is spaced by the document's options; other
// parts that hold the staff (0: all) follow when they are laid out.
uint16_t ApplyAutomaticSpacing(int16_t first, int16_t last, int16_t staff);
uint16_t ApplyAutomaticSpacing(int16_t measure);
uint16_t ApplyAutomaticSpacing(const TMXREGION& region);
// What changed while another part was current: before this part is laid out.
uint16_t SpaceStaleMeasures();

// Entries inside the region stand where spacing puts them again.
void ClearRegionEntryPositions(const TMXREGION& region, bool main_entries, bool grace_notes);

// How far the notes of a staff at some time reach left of their place there, 0 or less: a clef change in the
// middle of a measure stands before that.
OVPU ClefOffset(int16_t staff, int16_t measure, ODU position);
