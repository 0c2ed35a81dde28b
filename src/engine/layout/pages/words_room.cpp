#include "engine/layout/pages/words_room.h"

#include <algorithm>

#include "engine/records/entry_flags.h"
#include "engine/score/entries/layer_walk.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/lyrics.h"

OVPU ClosestBelowLyric(int16_t staff, int16_t lyric_tag, int16_t number) {
    constexpr OVPU kBelowWords = 100;
    return GetLyricBaseline(-2 * kStaffSpace, lyric_tag, number, 0, staff, 0) - kBelowWords;
}

OVPU ClosestBelowWords(int16_t staff) {
    OVPU closest;
    for (int16_t layer = 0; layer < kLayers; ++layer)
        for (LayerWalk walk(staff, layer, {1, 0}, 1); walk.next();) {
            if (!(walk.entry.flags & kHasLyrics)) continue;
            LYRDATA syllable;
            for (const int16_t tag : {kVerseTag, kChorusTag, kSectionTag})
                for (int16_t i = 0; syllable.LoadLyricData(tag, walk.entry.entnum, i); ++i)
                    closest =
                        std::min(closest, ClosestBelowLyric(staff, tag, int16_t(syllable.lyric_number())));
        }
    return closest;
}
