#pragma once

#include "app/tools/lyrics/current_lyric.h"
#include "engine/score/entries/layer_walk.h"

struct TMXMUSICPOINT;
struct TMXREGION;

// Many syllables of a lyric go to other notes. The first two belong inside an edit.

// Each goes to the next note that takes one, or to the one before, as far as the first note without a
// syllable; with `ripple` as far as the last note. Answers the entry where that ends, 0 without a start or a
// direction.
int32_t eELYshift(bool ripple, int16_t staff, EntryPlace start, LyricName lyric, int direction);

// To the notes at the same times, with the staves' baselines.
void CloneLyrics(const TMXREGION& source, const TMXMUSICPOINT& destination, LyricName lyric);

// What a click shifts; these are items of the dialog too.
enum LyricShiftMode : int16_t { kShiftToTheEnd = 7, kShiftToFreeNote = 8, kShiftTextUnderNotes = 9 };
inline LyricShiftMode LyShiftMode = kShiftToFreeNote;
inline int16_t LyShiftDir = 1;  // forward; all others: backward

void LyShiftEvent(LyricName lyric, EHPOINT click, bool nearest);
// Asks for those two.
bool LyricShiftDialog();
