#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/rectangles.h"
#include "engine/records/region.h"
#include "engine/reports/asks.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page_space.h"
#include "engine/score/staves/staff_slots.h"

namespace {

constexpr OVPU kReach = 12;  // over and under the staff lines, at the scale of the staff

bool counts(const IMTRACKER& cell, TracksToo too) {
    if (cell.staff == kTapTempoStaff) return too.tapTempo;
    return cell.trackType != kAudioTrack || too.studio;
}

// Staff lines and own width, in the window.
EHRECT box_of(const IMTRACKER& cell) {
    EHRECT box{cell.hard.topLine, cell.hard.left, cell.hard.bottom, cell.hard.right};
    OffsetEHRECT(box, {GState::CurGState.device_top, GState::CurGState.device_left});
    return box;
}

// What a click must hit: with clef, key and metre, and a little above and below.
EHRECT hit_area(const IMTRACKER& cell) {
    const EHPOINT corner = cell.CellToDevice({std::min(cell.barlineX, cell.x), cell.topLine + kReach});
    const EHRECT area = box_of(cell);
    const DUNIT reach = area.top - corner.v;
    return {area.top - reach, corner.h, area.bottom + reach, area.right};
}

template <class Fits>
int16_t first_that(int16_t from, IMTRACKER* out, Fits fits) {
    for (int16_t i = std::max(from, int16_t(0)); const IMTREPORT* report = GetIMTReport(i); ++i) {
        if (!fits(report->cell)) continue;
        if (out) *out = report->cell;
        return i;
    }
    return -1;
}

int16_t answer(int16_t index, IMTRACKER* out) {
    GetIMT(index, out);
    return index;
}

// How far a number lies outside of a range.
DUNIT outside(DUNIT v, DUNIT low, DUNIT high) { return std::max({low - v, v - high, DUNIT(0)}); }

}  // namespace

int16_t first_imt(int16_t first_measure, int16_t last_measure, IMTRACKER* out, TracksToo too) {
    return first_that(0, out, [&](const IMTRACKER& cell) {
        return first_measure <= cell.measure && cell.measure <= last_measure && counts(cell, too);
    });
}

int16_t FirstValidIMTInRegion(const TMXREGION& region, IMTRACKER* out) {
    if (region.IsOrvenaRegionEmpty()) return -1;
    const IULIST staves(region.start.list);
    for (int16_t slot = region.start.slot; slot <= region.end.slot && slot <= staves.count(); ++slot) {
        const int16_t staff = staves.GetInstFromIUSlot(slot);
        const int16_t found = first_that(0, out, [&](const IMTRACKER& cell) {
            return staff && cell.staff == staff && region.start.measure <= cell.measure &&
                   cell.measure <= region.end.measure;
        });
        if (found >= 0) return found;
    }
    return -1;
}

int16_t topleft_imt(IMTRACKER* out, bool tap_tempo, IU_TRACK_TYPE type) {
    const EHRECT window = GetMusicRect();
    int16_t best = -1;
    EHRECT highest;
    const auto fits = [&](const IMTRACKER& cell) {
        return (tap_tempo || cell.staff != kTapTempoStaff) && (type == kAnyTrack || cell.trackType == type);
    };
    for (int16_t i = 0; const IMTREPORT* report = GetIMTReport(i); ++i) {
        const EHRECT box = box_of(report->cell);
        EHRECT shown;
        if (!fits(report->cell) || !IntersectEHRECT(shown, hit_area(report->cell), window)) continue;
        if (best >= 0 && std::pair(box.top, box.left) >= std::pair(highest.top, highest.left)) continue;
        best = i, highest = box;
    }
    return best >= 0 ? answer(best, out) : first_that(0, out, fits);
}

int16_t HardPointToIMT(EHPOINT place, IMTRACKER* out, int16_t first, TracksToo too) {
    return first_that(first, out, [&](const IMTRACKER& cell) {
        return counts(cell, too) && PtInEHRECT(hit_area(cell), place);
    });
}

int16_t HardPointToIMTCoerce(EHPOINT& place, IMTRACKER* out, int16_t first, TracksToo too) {
    IMTRACKER cell;
    const int16_t found = HardPointToIMT(place, &cell, first, too);
    if (found < 0) return -1;
    const EHRECT box = box_of(cell);
    place.h = std::clamp(place.h, box.left, std::max(box.left, box.right - 1));
    place.v = std::clamp(place.v, box.top, std::max(box.top, box.bottom));
    return answer(found, out);
}

int16_t ptINST_imt(EHPOINT place, IMTRACKER* out, bool tap_tempo) {
    if (HardPointToIMT(place, nullptr, 0, kAllTracks) >= 0) return -1;
    int16_t nearest = -1;
    DUNIT least = DUNIT::max();
    for (int16_t i = 0; const IMTREPORT* report = GetIMTReport(i); ++i) {
        if (!tap_tempo && report->cell.staff == kTapTempoStaff) continue;
        const EHRECT area = hit_area(report->cell);
        if (place.v < area.top || place.v >= area.bottom) continue;
        const DUNIT away = outside(place.h, area.left, area.right);
        if (away < least) nearest = i, least = away;
    }
    if (nearest < 0) return -1;
    const IMTRACKER beside = GetIMTReport(nearest)->cell;
    const auto same_staff = [&](const IMTRACKER& cell) {
        return cell.system == beside.system && cell.slot == beside.slot;
    };
    // Over or under a measure with fewer lines than its neighbours.
    const auto at_staff = [&](const IMTRACKER& cell) {
        const EHRECT area = hit_area(cell);
        return same_staff(cell) && area.left <= place.h && place.h < area.right;
    };
    return first_that(0, nullptr, at_staff) < 0 ? first_that(0, out, same_staff) : int16_t(-1);
}

int16_t GetClosestIMT(EHPOINT place, IMTRACKER* out, NearestWanted wanted, TracksToo too, DUNIT* distance) {
    int16_t nearest = -1;
    double least = std::numeric_limits<double>::max();
    const std::span<const IMTREPORT> drawn = DrawnCells();
    for (size_t i = 0; i < drawn.size(); ++i) {
        const IMTRACKER& cell = drawn[i].cell;
        if (!counts(cell, too) || (wanted.staff && cell.staff != wanted.staff)) continue;
        const bool elsewhere = wanted.system && cell.system != wanted.system;
        if (elsewhere && wanted.onlyThisSystem) continue;
        double away = 0;
        const EHRECT area = hit_area(cell);
        if (!PtInEHRECT(area, place)) {
            if (elsewhere) continue;
            const EHRECT box = box_of(cell);
            away = std::hypot(outside(place.h, area.left, area.right).value,
                              outside(place.v, box.top, box.bottom).value);
        }
        if (away < least) nearest = int16_t(i), least = away;
    }
    if (nearest >= 0 && distance) *distance = DUNIT(int32_t(std::min(least, double(INT16_MAX))));
    return answer(nearest, out);
}
