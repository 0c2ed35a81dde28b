#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/records/units.h"
#include "engine/score/pitch/clefs.h"

// The clef changes of a staff in a run of measures, to be put back at the same places in the music when the
// barlines have moved.
class TimedClefs {
public:
    TimedClefs(int16_t staff, int16_t first, int16_t last);
    // With the lengths of the measures' music, from the first one on: as it was, and as it is.
    void save(std::span<const ODU> old_lengths, std::span<const ODU> new_lengths) const;

private:
    struct Change {
        size_t measure;  // from the first one
        ODU time;        // from the start of its music
        CLEFENUM clef;
    };

    int16_t staff_, first_;
    int16_t clef_before_;
    std::vector<Change> changes_;
};
