#pragma once

#include "app/tools/lyrics/current_lyric.h"

// Whether any note of the staff has a syllable of the lyric.
bool IsSung(int16_t staff, LyricName lyric);

// How far the line of a lyric moves once the staff sings it: 0, or down.
OVPU ShiftOfNewLyric(int16_t staff, LyricName lyric);
// Before the first syllable of a lyric on a staff, inside its edit: the line goes below all notes there, and
// so do the lines above it that nobody has moved.
void PlaceNewLyric(int16_t staff, LyricName lyric);
