#include "app/tools/measures/measure_handles.h"

#include <algorithm>
#include <cmath>

#include "app/shell/current_view.h"
#include "app/shell/life/preferences.h"
#include "app/tools/selection_table.h"
#include "engine/records/tags.h"
#include "engine/reports/asks.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page_space.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/separations.h"
#include "engine/store/options/option_variables.h"

namespace {

const Preferences kStored{Preference(778, ShowMeasSpacingHandles)};

void AddMeasureHandle(SELTABLE& table, const IMTRACKER& cell, MeasureHandle kind, EPOINT place) {
    const bool of_rest = LastMeasureShownWith(cell.measure) != cell.measure;
    table
        .AddSelect({.cmper1 = uint16_t(cell.measure),
                    .tag = of_rest ? kMeasureRestTag : kMeasureTag,
                    .inci = int16_t(kind)})
        .SetDevicePoint(cell.CellToDevice(place));
}

// `cell` is the uppermost one. A measure that is cut between two systems has each handle once.
void AddMeasureHandles(SELTABLE& table, const IMTRACKER& cell) {
    const bool shows_start = cell.splitStart == 0, shows_end = cell.splitEnd == 0;
    const OVPU right = cell.x + cell.width;
    if (shows_end) AddMeasureHandle(table, cell, MeasureHandle::kWidth, {right, cell.topLine});
    if (!ShowMeasSpacingHandles || LastMeasureShownWith(cell.measure) != cell.measure) return;

    // Below the staff, and at two heights: those on both sides of a barline may stand very close.
    const MSPEC record(cell.measure);
    if (shows_start)
        AddMeasureHandle(
            table, cell, MeasureHandle::kFrontSpace,
            {cell.x + OVPU(GetFrontMusicSepar(DefMusSepar, record)), cell.bottomLine - 3 * kStaffSpace});
    if (shows_end)
        AddMeasureHandle(
            table, cell, MeasureHandle::kBackSpace,
            {right - OVPU(GetBackMusicSepar(DefMusSepar, record)), cell.bottomLine - kStaffSpace});
}

void AddNumberHandle(SELTABLE& table, const IMTRACKER& cell, const Meas_Number_Object& number) {
    SELECTIONS& handle = table.AddSelect({.cmper1 = uint16_t(cell.measure),
                                          .cmper2 = uint16_t(cell.staff),
                                          .tag = kMeasureNumberRegionTag,
                                          .inci = number.region});
    handle.SetBeside(number.bounds);
    handle.objectID = number.objectID;
}

double Distance(EHPOINT a, EHPOINT b) { return std::hypot((a.h - b.h).value, (a.v - b.v).value); }

}  // namespace

MeasureHandle KindOf(const SELECTIONS& handle) {
    return handle.tag == kMeasureNumberRegionTag ? MeasureHandle::kNumber : MeasureHandle(handle.inci);
}

int16_t LastMeasureShownWith(int16_t measure) {
    MULTIMEASREST rest;
    if (GetTmxView() != kPageView || !rest.Load(measure)) return measure;
    return std::max(measure, int16_t(rest.endMeasure - 1));
}

void BuildMeasureToolHandles(bool hidden) {
    SelectTable().Rebuild([hidden](SELTABLE& table) {
        const IMTRACKER* above = nullptr;
        for (int16_t i = 0; const IMTREPORT* report = GetIMTReport(i); ++i) {
            const IMTRACKER& cell = report->cell;
            if (cell.GetObjectTool() != TTID_Measure || cell.flags & kCellDrawsNothing) continue;
            if (!above || above->measure != cell.measure || above->system != cell.system)
                AddMeasureHandles(table, cell);
            above = &cell;
            for (const Meas_Number_Object& number : report->attached.list<Meas_Number_Object>())
                AddNumberHandle(table, cell, number);
        }
        for (SELECTIONS& handle : table.active()) handle.shape = hidden ? kInvisibleHandle : kHollowHandle;
    });
}

std::vector<SELECTIONS> SelectedHandles(MeasureHandle kind) {
    std::vector<SELECTIONS> handles;
    for (const SELECTIONS& handle : SelectTable().selected())
        if (KindOf(handle) == kind) handles.push_back(handle);
    std::ranges::stable_sort(handles, {}, &SELECTIONS::cmper1);
    return handles;
}

void KeepKindNearestTo(EHPOINT place) {
    const SELECTIONS* nearest = nullptr;
    for (const SELECTIONS& handle : SelectTable().selected())
        if (!nearest || Distance(handle.GetDevicePoint(), place) < Distance(nearest->GetDevicePoint(), place))
            nearest = &handle;
    for (SELECTIONS& handle : SelectTable().active())
        handle.selected = handle.selected && KindOf(handle) == KindOf(*nearest);
}
