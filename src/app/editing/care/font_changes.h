#pragma once

#include <cstdint>

#include "engine/records/fonts.h"

// Changes to every use of a font in the current document, within the caller's edit. Texts keep their letters:
// Greek ones get the new family with Greek letters. Sizes stay from 1 to 255.

// Which uses are meant. In a mask, an id or a size other than 0 takes part, and the effects whose bits are
// set. A font takes all others of its name along.
struct FontMatch {
    ORVENAFONT font, mask;
};

// They get what `replacement` has where its mask says so.
void SwapFont(const FontMatch& match, const FontMatch& replacement, bool in_shapes);
// Whatever their size; one of 0 stays.
void ScaleFont(const FontMatch& match, bool in_shapes, int16_t numerator, int16_t denominator);
// Those of size 0, as old documents have them, get the usual one.
void FillMissingFontSizes();

// Of this number alone.
void ReplaceOrvenaFont(int16_t font, int16_t by, bool in_shapes = true);
// False when it has to stay, since something still uses it.
bool DeleteOrvenaFont(int16_t font);

// Goes through the fonts that the machine lacks. With `ask` the user picks another one for each, or leaves
// it. With `delete_missing` it goes, and without a pick the usual serif font takes its place.
enum class FontCheck { kNoneMissing, kNoneReplaced, kSomeReplaced };
FontCheck check_FONTS(bool ask, bool delete_missing);
