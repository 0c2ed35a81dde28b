#include "app/editing/cell_geometry.h"

#include <algorithm>

#include "app/editing/current_region.h"
#include "engine/reports/cell.h"
#include "engine/reports/page_space.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"

namespace {

ODU time_at(const IMTRACKER& cell, OVPU from_left) {
    if (!(cell.flags & kCellIsSplit)) return OvpuToOdu(cell.width, from_left, cell.staff, cell.measure, 0);
    const OVPU unstretched(scaled(from_left.value, 10000, cell.stretch ? cell.stretch : 10000));
    return OvpuToOdu(OVPU(MSPEC(cell.measure).width), cell.splitStart + unstretched, cell.staff, cell.measure,
                     0);
}

// Of a note or rest that is drawn there, also on ledger lines over another staff.
int16_t cell_of_entry_at(EHPOINT place, TracksToo too) {
    const EPOINT on_page = device_to_page(place);
    const OFIX x = on_page.x, y = on_page.y;
    for (int16_t i = 0; const IMTREPORT* drawn = GetIMTReport(i); ++i) {
        if (drawn->cell.staff == kTapTempoStaff && !too.tapTempo) continue;
        for (const ENTREPORT& entry : drawn->entries) {
            const EBOUNDRECT& r = entry.bounds;
            if (r.left <= x && x <= r.right && r.bottom <= y && y <= r.top) return i;
        }
    }
    return -1;
}

}  // namespace

ODU CalcODUFromX(const IMTRACKER& cell, DUNIT x) {
    const OVPU from_left = cell.DeviceToCell({0, x}).x - cell.x;
    const ODU position =
        std::max(time_at(cell, std::clamp(from_left, OVPU(0), std::max(cell.width, OVPU(0)))),
                 GetMeasureStart(cell.measure));
    return position < TIMESIG(cell.staff, cell.measure).CalcTotalDuration() ? position : kMeasureEnd;
}

ERECT ComputeIMTRect(const IMTRACKER& cell, ODU from, ODU to) {
    constexpr OVPU kMargin = kStaffSpace / 2;
    const auto x_of = [&](ODU position) {
        if (position == kMeasureEnd) return cell.x + cell.width;
        return cell.x + (position > 0 ? std::min(cell.IMTOduToOvpu(position, true), cell.width) : OVPU(0));
    };
    const EPOINT top_left = cell.CellToPage({x_of(from), cell.topLine + kMargin});
    const EPOINT bottom_right = cell.CellToPage({x_of(to), cell.bottomLine - kMargin});
    return {top_left.x, top_left.y, bottom_right.x, bottom_right.y};
}

int16_t HitTestIMT(EHPOINT place, TracksToo too, IMTRACKER* out) {
    if (const int16_t cell = cell_of_entry_at(place, too); GetIMT(cell, out)) return cell;
    int16_t last = -1;
    for (int16_t next; (next = HardPointToIMT(place, out, int16_t(last + 1), too)) > last;) last = next;
    return last;
}

TMXMUSICPOINT MusicPointOf(const IMTRACKER& cell, ODU position, uint16_t list) {
    const int16_t slot =
        list == cell.staffList ? cell.slot : GetIUSlotFromInst(list, cell.staff, kStaffTrack);
    return {list, slot, cell.measure, position};
}
TMXMUSICPOINT MusicPointOf(const IMTRACKER& cell, ODU position) {
    return MusicPointOf(cell, position, GetViewStaffList());
}

bool GetHitMusicPoint(EHPOINT place, TMXMUSICPOINT& point, TracksToo too) {
    IMTRACKER cell;
    if (HitTestIMT(place, too, &cell) < 0) return false;
    point = MusicPointOf(cell, CalcODUFromX(cell, place.h));
    return true;
}
