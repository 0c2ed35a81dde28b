#include "app/editing/cell_geometry.h"

#include <algorithm>

#include "app/editing/current_region.h"
#include "engine/reports/cell.h"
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

TMXMUSICPOINT point_in_list(uint16_t list, const IMTRACKER& cell, ODU position) {
    const int16_t slot =
        list == cell.staffList ? cell.slot : GetIUSlotFromInst(list, cell.staff, kStaffTrack);
    return {list, slot, cell.measure, position};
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
    int16_t last = -1;
    for (int16_t next; (next = HardPointToIMT(place, out, int16_t(last + 1), too)) > last;) last = next;
    return last;
}

TMXMUSICPOINT MusicPointOf(const IMTRACKER& cell, ODU position) {
    return point_in_list(GetViewStaffList(), cell, position);
}

bool GetHitMusicPoint(EHPOINT place, TMXMUSICPOINT& point, TracksToo too) {
    IMTRACKER cell;
    if (HitTestIMT(place, too, &cell) < 0) return false;
    point = MusicPointOf(cell, CalcODUFromX(cell, place.h));
    return true;
}

bool IsClickInRegion(const TMXREGION& region, EHPOINT place) {
    IMTRACKER cell;
    return HitTestIMT(place, {}, &cell) >= 0 &&
           IsMusicPointInRegion(region, point_in_list(region.start.list, cell, CalcODUFromX(cell, place.h)));
}
