#pragma once

#include <cstdint>

#include "engine/records/lyric_data.h"

// One of the syllables under an entry, whichever kind of lyric it belongs to. To go through all of them:
//
//     LYRICS lyric;
//     for (int16_t i = 0; lyric.GetLyricAssignment(entry, i); ++i) ...
struct LYRICS {
    int16_t tag = 0;  // kChorusTag, kSectionTag or kVerseTag, which is also their order; 0: no syllable
    int16_t inci = 0;
    LyricData data;

    static bool ExistLyricAssignment(int32_t entry);
    // Counts the entry's syllables, or only those of one tag. With the number of a lyric the answer is the
    // first of that lyric from there on, among those of the same tag.
    bool GetLyricAssignment(int32_t entry, int16_t index, int16_t lyric = 0, int16_t only_tag = 0);

    bool operator==(const LYRICS&) const = default;
};
