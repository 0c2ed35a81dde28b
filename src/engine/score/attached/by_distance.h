#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/records/units.h"

// Details of a staff in a measure that know their place as a distance from its left edge, not as a time.
struct PlacedByDistance {
    int16_t tag;
    int incis;     // of one item
    size_t place;  // of the distance within the first one, in bytes

    // Those from one time to another, both included; what lies before the music counts as at its start.
    void erase(int16_t staff, int16_t measure, ODU start, ODU end) const;
};
