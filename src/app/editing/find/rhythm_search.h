#pragma once

#include <optional>
#include <vector>

#include "engine/records/region.h"

// Finds the places of a region that have the rhythm of another one: staff by staff, layer by layer.
class RhythmSearch {
public:
    // The pattern is the current layer of one staff.
    RhythmSearch(const TMXREGION& pattern, const TMXREGION& region);

    // Nothing when there is no more, or when the person cancelled: then the next call goes on from there.
    std::optional<TMXREGION> FindNextPattern(bool& cancelled);

private:
    // An entry, or an empty measure as one rest. Grace notes don't count.
    struct Sound {
        int32_t entry;
        TMXMUSICPOINT point;
        ODU duration;
        bool is_note, is_tied;
    };
    using Sounds = std::vector<Sound>;

    static Sounds FillDetailedTENTRY(const TMXREGION& region, int16_t slot, int16_t layer);
    // Of tied notes, or of rests in a row. `index` goes behind them.
    static ODU GetDurationalGroup(const Sounds& sounds, size_t& index);
    // How long the match is that begins there, at most as long as the pattern.
    std::optional<ODU> IsRhythmicMatch(size_t start) const;
    bool DetermineNextFindState();

    const TMXREGION region_;
    Sounds pattern_, target_;
    int16_t slot_, layer_ = -1;
    size_t next_ = 0;
};
