#pragma once

#include <optional>

#include "app/tools/lyrics/current_lyric.h"
#include "engine/score/entries/layer_walk.h"
#include "engine/score/marks/lyrics.h"

// Which syllable of a lyric stands under which entry. The calls belong inside an edit, and keep the entries'
// flags true.

std::optional<LYRDATA> AssignmentOf(int32_t entry, LyricName lyric);
// In the place of what the entry has of that lyric, which gets a baseline if it has none.
bool AssignSyllable(int32_t entry, LyricName lyric, LYRDATA assignment);
// With its word extension. False when there was none.
bool UnassignSyllable(int32_t entry, LyricName lyric);
// Beside what the other entry has of that lyric.
void MoveLyricDetails(int32_t from, int32_t to, LyricName lyric);
// Without smart extensions, where the value is a length: the syllable has no extension any more.
void ResetWext(int32_t entry, LyricName lyric);

// The nearest entry of the same layer, behind one (or before it, with a direction below 0), that has a
// syllable of the lyric; entry 0 without one.
EntryPlace eEdtscan(int16_t staff, EntryPlace from, LyricName lyric, int direction);

enum LYALT_COMMAND {
    kRaiseSyllables = 0,  // this one and all later ones, by one
    kLowerSyllables = 1,
    kUnassignSyllable = 2,
    kFindSyllable = 3,
};
// In the whole document. With `clamp` numbers stay within the text. Answers how many assignments were meant.
int32_t mass_LYalt(LyricName lyric, int16_t syllable, LYALT_COMMAND command, bool clamp = false);

// Of those that have a syllable under a note; 0 without one.
int16_t GetHighestLyricNumber(int16_t tag);
inline int16_t GetHighestVerseNumber() { return GetHighestLyricNumber(kVerseTag); }
// At most that, or 1.
int16_t GetLyricNumber(int16_t number);

// If the document's spacing makes room for lyrics.
void RespaceForLyrics(int16_t staff, int16_t first_measure, int16_t last_measure);
// After syllables have changed in some measures of a staff: their spacing, and at the edit's end their lines.
void UpdateAroundSyllables(int16_t staff, int16_t first_measure, int16_t last_measure);
