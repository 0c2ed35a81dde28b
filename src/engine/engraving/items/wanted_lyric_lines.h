#pragma once

#include <vector>

#include "engine/score/marks/smart_shape.h"

// A hyphen or a word extension, by its ends.
struct LyricLine {
    PRESET_SMART_SHAPE kind;
    SS_LYRIC_ENDPT start, end;
};

// In place of the lyric's number, at the end of an extension that has no length:
inline constexpr int16_t kExtensionIsFixed = -1;  // no update touches it
inline constexpr int16_t kWordIsNotHeld = -2;     // it is there to be pulled out by hand

// All that the syllables of a staff call for, layer by layer in the order of time. `marked` gets the numbers
// of the shapes that hang on them now.
std::vector<LyricLine> WantedLyricLines(int16_t staff, std::vector<uint16_t>* marked = nullptr);
