#pragma once

#include <set>
#include <vector>

#include "engine/score/entries/layer_walk.h"
#include "engine/score/marks/smart_shape.h"

// A hyphen or a word extension, by its ends.
struct LyricLine {
    PRESET_SMART_SHAPE kind;
    SS_LYRIC_ENDPT start, end;
};

// In place of the lyric's number, at the end of an extension that has no length:
inline constexpr int16_t kExtensionIsFixed = -1;  // no update touches it
inline constexpr int16_t kWordIsNotHeld = -2;     // it is there to be pulled out by hand

// All that the syllables of a staff call for, layer by layer in the order of time.
std::vector<LyricLine> WantedLyricLines(int16_t staff);
// What those under some entries call for.
std::vector<LyricLine> WantedLyricLines(int16_t staff, const std::set<EntryPlace>& starts);
