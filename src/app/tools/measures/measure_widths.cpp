#include "app/tools/measures/measure_widths.h"

#include <algorithm>

#include "app/shell/current_view.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/pages/locks.h"
#include "engine/layout/spacing/measure_metrics.h"
#include "engine/reports/asks.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/separations.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr OVPU kLeastWidth = 10;

bool ShowsAsRest(int16_t measure) { return LastMeasureShownWith(measure) != measure; }

OVPU WidthOf(int16_t measure) {
    if (ShowsAsRest(measure)) return MULTIMEASREST(measure).width();
    const int16_t width = MSPEC(measure).width;
    return OVPU(width > 0 ? width : kWidthOfNewMeasure);
}

void SetWidth(int16_t measure, OVPU width) {
    if (ShowsAsRest(measure)) {
        MULTIMEASREST rest(measure);
        rest.measureWidth = saturated<int16_t>(width.value);
        rest.Save(measure);
    } else if (MSPEC record; record.LoadMSPEC(measure)) {
        record.width = saturated<int16_t>(width.value);
        record.SaveMSPEC();
    }
}

void SetExtraSpace(int16_t measure, MeasureHandle kind, OVPU space) {
    MSPEC record;
    if (!record.LoadMSPEC(measure)) return;
    (kind == MeasureHandle::kFrontSpace ? record.frontSpace : record.backSpace) =
        saturated<int16_t>(space.value);
    record.SaveMSPEC();
}

// The piece in which the measure ends.
IMTRACKER LastCellOf(int16_t measure) {
    IMTRACKER last;
    for (int16_t i = 0; const IMTREPORT* report = GetIMTReport(i); ++i)
        if (report->cell.measure == measure) last = report->cell;
    return last;
}

// A system keeps its length: the next measure in it makes room, unless it is changed too.
int16_t NeighbourOf(const IMTRACKER& cell) {
    const auto next = int16_t(LastMeasureShownWith(cell.measure) + 1);
    const SELECTIONS* handle = FindMSSel(next);
    IMTRACKER beside;
    const bool yields = GetTmxView() == kPageView && !(handle && handle->selected) &&
                        GetTrackMeasuresRecord(next, cell.system, beside);
    return yields ? next : int16_t(0);
}

// A measure that is made narrow asks for more stretch, and its full line would be broken anew.
void KeepLineTogether(int16_t measure) {
    const int16_t system = LastCellOf(measure).system;
    int16_t first = measure, last = measure;
    for (int16_t i = 0; const IMTREPORT* report = GetIMTReport(i); ++i)
        if (report->cell.system == system)
            first = std::min(first, report->cell.measure), last = std::max(last, report->cell.measure);
    const auto end = int16_t(LastMeasureShownWith(last) + 1);
    if (MSPEC::Exist(end) && !FROZENSPLIT().LoadFROZENSPLIT(system) && !FREEZMEAS().Load(first)) {
        FREEZMEAS lock;
        lock.endMeasure = end;
        lock.Save(first, false);
    }
}

OVPU ToLength(DUNIT dots, float percent) {
    const ESCALING scaling(percent);
    OVPU length;
    SetHardwareNudgeX(dots, length);
    return length;
}

}  // namespace

WidthChange::WidthChange(MeasureHandle kind) : kind_(kind) {
    for (const SELECTIONS& handle : SelectedHandles(kind)) {
        const IMTRACKER cell = LastCellOf(int16_t(handle.cmper1));
        if (!cell.measure) continue;
        Item& item = items_.emplace_back();
        item.measure = cell.measure;
        item.percent = float(cell.systemScale) / 100;
        if (kind == MeasureHandle::kWidth) {
            item.percent *= float(cell.stretch) / 10000;
            item.value = WidthOf(item.measure);
            item.neighbour = NeighbourOf(cell);
            item.neighbourWidth = WidthOf(item.neighbour);
            item.least = kLeastWidth - item.value;
            item.most = item.neighbour ? item.neighbourWidth - kLeastWidth : OVPU(INT16_MAX);
            continue;
        }
        // The handles stay within their measure, and clear of each other.
        const MSPEC record(item.measure);
        const OVPU front(GetFrontMusicSepar(DefMusSepar, record)),
            back(GetBackMusicSepar(DefMusSepar, record));
        const OVPU music = cell.width - front - back,
                   clear = ToLength(GetSelectionHandleWidth(), item.percent);
        const bool is_front = kind == MeasureHandle::kFrontSpace;
        item.value = OVPU(is_front ? record.frontSpace : record.backSpace);
        item.least = is_front ? -front : 2 * clear - music;
        item.most = is_front ? music - clear : back;
    }
}

void WidthChange::MoveTo(DUNIT right) const {
    for (const Item& item : items_) {
        // What lies beyond a limit already isn't thrown back.
        const OVPU by = std::clamp(ToLength(right, item.percent), std::min(item.least, OVPU()),
                                   std::max(item.most, OVPU()));
        if (kind_ == MeasureHandle::kWidth)
            SetWidth(item.measure, item.value + by);
        else
            SetExtraSpace(item.measure, kind_, item.value + (kind_ == MeasureHandle::kFrontSpace ? by : -by));
        if (item.neighbour) SetWidth(item.neighbour, item.neighbourWidth - by);
        if (kind_ == MeasureHandle::kWidth && by != 0 && GetTmxView() == kPageView)
            KeepLineTogether(item.measure);
    }
}
