#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/measure_data.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/staves/staff.h"

struct SSYSINFO;

// Walks over the measures and tells which ones bring nothing new of all that leads (leads.h) follow from.
// Looking is much cheaper than measuring, and most measures go on with the signs of the one before.
//
//     SignWalk walk(staves);
//     for (int16_t m = 1; m <= count; ++m)
//         if (!walk.goes_on_at(m)) ...
class SignWalk {
public:
    explicit SignWalk(const SSYSINFO& staves);

    // To be asked of each measure, from the first one on.
    bool goes_on_at(int16_t measure);

private:
    struct Staff {
        STAFFSPEC definition;
        GFHOLD cell;
        FLOATS own;
    };
    static bool changes(Staff& staff, int16_t measure);

    MeasSpecData record_;
    std::vector<Staff> staves_;
};
