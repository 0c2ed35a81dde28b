#include "app/editing/staves/staff_distances.h"

#include <algorithm>

#include "app/shell/music_globals.h"
#include "engine/records/far_limits.h"
#include "engine/records/rounding.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"

namespace {

// Answers how far the top of the list has come up. The top staff itself rises no further than there is room.
OVPU move_in_list(uint16_t list, int16_t staff, OVPU up, OVPU room) {
    IULIST staves(list);
    const int16_t slot = staves.GetIUSlotFromInst(staff, kStaffTrack);
    if (!slot) return 0;
    OVPU& separation = staves[slot - 1].separation;
    const bool was_top = separation == staves.GetTopStaffSepar();
    if (was_top && up > room) up = room;
    separation = within_limits(separation + up);
    const OVPU risen = staves.GetTopStaffSepar();
    staves.ResetSeparValues(0);
    staves.Save(list, true);
    return risen;
}

}  // namespace

void MoveStaff(uint16_t list, int16_t staff, int16_t system, OVPU up) {
    if (system == kScrollSystem) {
        const OVPU risen = move_in_list(list, staff, up, OVPU::max());
        return SetScrollViewFirstStaffDrop(GetScrollViewFirstStaffDrop() - risen);
    }
    const bool alone = list == system;
    const OVPU risen = move_in_list(list, staff, up, -OVPU(SSPEC(system).topMargin));
    for (int16_t each = 0; SSPEC::Sweep(each);) {
        if (alone && each != system) continue;
        SSPEC record(each);
        const OVPU margin(record.topMargin);
        const uint16_t own = GetIUListOfSystem(each, list);
        const OVPU by = own == list ? risen : move_in_list(own, staff, up, -margin);
        if (by == 0) continue;
        record.topMargin = saturated<int16_t>(std::min(margin + by, OVPU(0)));
        record.Save();
    }
}

bool SortStaves(uint16_t list) {
    IULIST staves(list);
    if (!staves.SortSepar()) return false;
    staves.Save(list, true);
    return true;
}
