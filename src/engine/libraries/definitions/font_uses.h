#pragma once

#include <cstdint>
#include <functional>

#include "engine/records/fonts.h"

inline constexpr int16_t kUsualMusicSize = 24, kUsualTextSize = 12;

// A place where a document names a font.
struct FontUse {
    ORVENAFONT font;
    bool has_size = true, has_effects = true;  // else they are 0, and changes to them are lost
    int16_t usual_size = 0;  // in place of one that old documents lack; 0: that follows from the font
};
using FontChange = std::function<void(FontUse& use)>;

// Hands out every use of a font, in records, options and texts, and stores those that changed. One that has a
// single byte for the font's number stays as it is when that doesn't fit. A text can be handed out more than
// once, each time as it was.
void ChangeFontUses(const FontChange& change, bool in_shapes = true);
void ChangeFontsInShapes(const FontChange& change);
