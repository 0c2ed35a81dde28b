#pragma once

#include <cstdint>

#include "engine/records/lyric_data.h"

class LTGRAF;
struct ORVENASTATE;
struct TEXTSTYLE;

// The syllables under an entry form a block as wide as the widest. The block is aligned with the notehead,
// and each syllable is justified in the block. All in OVPU.

struct SyllableBlock {
    float width = 0;
    bool hasFirstSyllable = false;  // of a text
    bool hasExtension = false;
};
SyllableBlock GetMaxSyllableWidth(int32_t entry);

struct LyricAlignment {
    LY_ALIGN align = LY_ALIGN_NONE;
    LY_JUSTIFY justify = LY_JUSTIFY_NONE;
    bool alignOfDocument = false, justifyOfDocument = false;  // else the entry has its own
};
LyricAlignment GetResolvedLyricAlignJustify(int32_t entry, const SyllableBlock& block, bool at_system_start);

// Where a syllable of this width begins under a notehead that reaches from `left` to `right`.
float CalcLyricStartPos(float left, float right, float block_width, float width, LyricAlignment alignment);

// Whether the entry is the first of its voice in its system.
bool IsEntrySystemStart(const LTGRAF& frame, const ORVENASTATE& state, int16_t entry);

// Hyphens in the style's font between two syllables: one in the middle, more where they would stand too far
// apart, none without room. With `from_start` the first one stands at `start`; with `at_least_one` a single
// one never stands left of it.
void DrawHyphenDashes(float start, float end, float y, const TEXTSTYLE& style, bool at_least_one,
                      bool from_start = false);
