#include "app/midi/staff_room.h"

#include <algorithm>
#include <vector>

#include "app/documents/page_setup.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"

namespace {

// How far music reaches from the middle line, in steps.
struct StaffReach {
    static constexpr int kOuterLine = 4, kStem = 7, kTuplet = 3;

    int above = kOuterLine, below = kOuterLine;

    void include(const StaffReach& other) {
        above = std::max(above, other.above), below = std::max(below, other.below);
    }
    // From the top line of this staff to that of the next.
    OVPU distance_to(const StaffReach& lower) const { return -kStaffSpace / 2 * (below + lower.above + 1); }
};

StaffReach reach_of_entry(const TENTRY& entry, int mid_line) {
    const int low = pitch_step(entry.notes[0].tcd) - mid_line;
    const int high = pitch_step(entry.notes[entry.numNotes - 1].tcd) - mid_line;
    const int stem = StaffReach::kStem + (entry.flags2 & kInTuplet ? StaffReach::kTuplet : 0);
    return low + high < 0 ? StaffReach{high + stem, 1 - low} : StaffReach{high + 1, stem - low};
}

std::vector<StaffReach> reach_in_each_measure(int16_t staff) {
    std::vector<StaffReach> all(static_cast<size_t>(CountMeasures()));
    const STAFFSPEC definition(staff);
    TGRAF frame;
    for (size_t i = 0; i < all.size(); ++i) {
        const auto measure = int16_t(i + 1);
        GFHOLD cell;
        if (!frame.fetch_GHFRAME(staff, measure, 0, false, &cell, false, &definition)) continue;
        const int mid_line =
            definition.CalcMidLine(cell.clef) - EKeySig(staff, measure, &definition).tonic_offset();
        for (const TENTRY& entry : frame.entries)
            if (entry.is_note() && entry.numNotes > 0) all[i].include(reach_of_entry(entry, mid_line));
    }
    return all;
}

StaffReach widest_reach(const std::vector<StaffReach>& measures) {
    StaffReach widest;
    for (const StaffReach& reach : measures) widest.include(reach);
    return widest;
}

}  // namespace

void MakeRoomForLedgerLines() {
    const IULIST staves(kScoreStaves);
    if (staves.count() == 0) return;
    std::vector<StaffReach> upper = reach_in_each_measure(staves[0].staff);
    const StaffReach top = widest_reach(upper);
    for (int i = 1; i < staves.count(); ++i) {
        std::vector<StaffReach> lower = reach_in_each_measure(staves[i].staff);
        const OVPU distance = staves[i].separation - staves[i - 1].separation;
        OVPU room;
        for (size_t m = 0; m < lower.size(); ++m)
            room = std::max(room, distance - upper[m].distance_to(lower[m]));
        AddRoomBelowStaff(staves[i - 1].staff, room);
        upper = std::move(lower);
    }
    const OVPU to_next_system(uPageFormat.systemBottom + uPageFormat.systemDistance + uPageFormat.systemTop);
    AddRoomBelowStaff(staves[staves.count() - 1].staff,
                      std::max(to_next_system - widest_reach(upper).distance_to(top), OVPU(0)));
}
