#include "engine/reports/find_cells.h"

#include <algorithm>

#include "engine/records/region.h"
#include "engine/reports/cell.h"
#include "engine/reports/page.h"
#include "engine/score/asks.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"

namespace {

// A page of another document, or part, answers nothing.
TMXLIST<IMTREPORT>& cells() {
    static TMXLIST<IMTREPORT> none;
    EPage& page = *GetCurrentEPagePtr();
    const bool ours = page.document == CurrOrvenaDocClass::CurrentOrvenaDocument &&
                      page.part == CurrOrvenaDocClass::CurrentOrvenaPart;
    return ours ? page.cells : none;
}

// The first cell of a measure that fits.
template <class Fits>
int16_t find_in_measure(int16_t measure, IMTRACKER* out, Fits fits) {
    TMXLIST<IMTREPORT>& all = cells();
    auto at = std::ranges::lower_bound(all, measure, {}, [](const IMTREPORT& r) { return r.cell.measure; });
    for (; at != all.end() && at->cell.measure == measure; ++at) {
        if (!fits(at->cell)) continue;
        if (out) *out = at->cell;
        return int16_t(at - all.begin());
    }
    return -1;
}

}  // namespace

int16_t CountIMT() { return int16_t(cells().count()); }
IMTREPORT* GetIMTReport(int16_t index) { return cells().GetItemPtr(index); }
std::span<const IMTREPORT> DrawnCells() { return cells(); }
bool GetIMT(int16_t index, IMTRACKER* out) {
    const IMTREPORT* report = GetIMTReport(index);
    if (report && out) *out = report->cell;
    return report;
}

int16_t find_imt(int16_t staff, int16_t measure, IMTRACKER* out) {
    return find_in_measure(measure, out, [=](const IMTRACKER& cell) { return cell.staff == staff; });
}
int16_t FindSysIMT(int16_t system, int16_t staff, int16_t measure, IMTRACKER* out) {
    return find_in_measure(
        measure, out, [=](const IMTRACKER& cell) { return cell.staff == staff && cell.system == system; });
}
int16_t FindCoveringIMT(int16_t system, int16_t staff, int16_t measure, IMTRACKER* out) {
    const auto is_in_system = [=](const IMTRACKER& cell) { return cell.system == system; };
    while (measure > 1 && find_in_measure(measure, nullptr, is_in_system) < 0) --measure;
    return FindSysIMT(system, staff, measure, out);
}
int16_t FindMeasIMT(int16_t measure, IMTRACKER* out) {
    return find_in_measure(measure, out, [](const IMTRACKER&) { return true; });
}
int16_t FindInstIMT(int16_t staff, IMTRACKER* out) {
    TMXLIST<IMTREPORT>& all = cells();
    const auto at = std::ranges::find(all, staff, [](const IMTREPORT& r) { return r.cell.staff; });
    if (at == all.end()) return -1;
    if (out) *out = at->cell;
    return int16_t(at - all.begin());
}
int16_t GetTrackMeasuresRecord(int16_t measure, int16_t system, IMTRACKER& out) {
    const auto fits = [=](const IMTRACKER& cell) { return !system || cell.system == system; };
    return find_in_measure(measure, &out, fits) < 0 ? int16_t(0) : measure;
}

OVPU GetDrawnMeasureWidth(int16_t measure, int16_t system) {
    IMTRACKER cell;
    return GetTrackMeasuresRecord(measure, system, cell) ? cell.width : OVPU(0);
}
