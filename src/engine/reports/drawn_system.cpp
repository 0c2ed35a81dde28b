#include "engine/reports/drawn_system.h"

#include <algorithm>

#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"

void SSYSINFO::AddStaff(const IMTSTAFFINFO& staff) {
    const auto at = std::ranges::lower_bound(staves, staff.slot, {}, &IMTSTAFFINFO::slot);
    const int32_t index = int32_t(at - staves.begin());
    if (at != staves.end() && at->slot == staff.slot)
        *at = staff;
    else
        staves.InsertItems(index, 1, &staff);
}

bool find_systrk(int16_t system, SSYSTRACKER& out) {
    const SSYSINFO* found = GetCurrentEPagePtr()->find_sysinfo(system);
    if (found) out = found->tracker;
    return found;
}

bool GetDispSSys(int16_t system, SSYSDISPINFO& out) {
    SSYSTRACKER found;
    if (!find_systrk(system, found)) return false;
    out = {};
    out.system = found.system;
    out.firstMeasure = found.firstMeasure;
    out.lastMeasure = int16_t(found.endMeasure - 1);
    out.left = found.left, out.right = found.right();
    out.firstSplit = found.firstFrom != 0, out.lastSplit = found.lastUpTo != 0;
    return true;
}

int16_t GetDispSSysID(int16_t index) { return GetCurrentEPagePtr()->systems[index].tracker.system; }

bool GetStaffAspect(int16_t system, int16_t staff, STAFF_ASPECT& out) {
    SSYSTRACKER found;
    if (!find_systrk(system, found)) return false;
    IMTRACKER cell;
    const bool has_cell = FindSysIMT(system, staff, found.firstMeasure, &cell) >= 0;
    out = has_cell ? cell.GetStaffAspect() : STAFF_ASPECT{found.systemScale, found.systemScale};
    return has_cell;
}

bool GetImtStaffSlotInfo(int16_t system, int16_t slot, IMTSTAFFSLOT& out) {
    SSYSINFO* found = GetCurrentEPagePtr()->find_sysinfo(system);
    if (!found) return false;
    const auto staff = std::ranges::find(found->staves, slot, &IMTSTAFFINFO::slot);
    if (staff == found->staves.end()) return false;
    out = {staff->record.staff, staff->top, staff->bottom, staff->hidden};
    return true;
}

StaffName_Object* FindStaffName(const StaffName_Object& probe) {
    SSYSINFO* system = GetCurrentEPagePtr()->find_sysinfo(probe.system);
    if (!system) return nullptr;
    for (IMTSTAFFINFO& staff : system->staves)
        if (staff.name.Matches(probe)) return &staff.name;
    return nullptr;
}
