#include "app/shell/view_positions.h"

#include <algorithm>

#include "app/shell/music_view.h"
#include "app/shell/view/paper.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/layout/update.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int16_t kZoomSteps[] = {10,  25,  50,  75,  100, 125, 150, 200,
                                  300, 400, 500, 600, 700, 800, 900, 1000};

// How far to scroll so that a range lies between 0 and the end. Its start wins.
int32_t way_into_sight(DUNIT from, DUNIT to, double end) {
    return std::min(std::max(to.value - rounded(end), 0), from.value);
}

// Of a range, or of the stretch from 0 to the end where that is shorter.
bool half_shows(DUNIT from, DUNIT to, double end) {
    return std::min<double>(to.value, end) - std::max(from.value, 0) >=
           std::min<double>((to - from).value, end) / 2;
}

// The next cell of the same measure, above or below.
int16_t neighbour(int16_t cell, int step, IU_TRACK_TYPE track) {
    IMTRACKER from, next;
    if (!GetIMT(cell, &from)) return -1;
    for (int16_t i = int16_t(cell + step); GetIMT(i, &next) && next.measure == from.measure; i += step)
        if (track == kAnyTrack || next.trackType == track) return i;
    return -1;
}

void turn_to(MusicView& view, int16_t measure) {
    if (view.GetTmxView() != kPageView) {
        view.SetCurrentMeasure(measure);
        return;
    }
    EnsureLayout(curIUpage, view.GetCurrentPage());
    const int16_t page = FindPage(measure);
    // Where it is the current page, an edit has brought the measure there since that was drawn.
    if (!view.SetCurrentPage(page ? page : view.GetCurrentPage() + 1)) view.Invalidate();
}

// Without drawing the page that is left, which an edit may have changed.
void turn_ahead_to(MusicView& view, int16_t measure) {
    EnsureLayout(curIUpage, view.GetCurrentPage());
    if (const int16_t page = FindPage(measure); page > view.GetCurrentPage()) view.SetCurrentPage(page);
}

}  // namespace

// ---- bringing music into sight

int16_t ScrollImtIntoView(int16_t index, const EHRECT* margins, bool redraw, bool force_redraw) {
    constexpr EHRECT kUsualMargins{25, 0, 25, 0};
    MusicView* view = MusicView::with_focus();
    IMTRACKER cell;
    if (!view || !GetIMT(index, &cell)) return index;
    const EHRECT& around = margins ? *margins : kUsualMargins;
    const EHPOINT origin = view->CalcMusicOrigin();
    const int32_t right = way_into_sight(origin.h + cell.GetHardLeft() - around.left,
                                         origin.h + cell.GetHardRight() + around.right, view->width());
    const int32_t down = way_into_sight(origin.v + cell.GetHardTop() - around.top,
                                        origin.v + cell.GetHardBottom() + around.bottom, view->height());
    if (right && is_endless(view->GetTmxView()))
        view->SetCurrentMeasure(cell.measure);
    else if (right)
        view->PixelScroll(right, 0);
    view->SetVerticalOffset(view->GetVerticalOffset() + down);
    // The answer is an index in what is shown now, so another stretch is drawn even without `redraw`.
    if (redraw && force_redraw) view->Invalidate();
    view->page_cache();
    return find_imt(cell.staff, cell.measure, nullptr);
}

bool IsImtInSight(int16_t index) {
    const MusicView* view = MusicView::with_focus();
    IMTRACKER cell;
    if (!view || !GetIMT(index, &cell)) return false;
    const EHPOINT origin = view->CalcMusicOrigin();
    return half_shows(origin.h + cell.GetHardLeft(), origin.h + cell.GetHardRight(), view->width()) &&
           half_shows(origin.v + cell.GetHardTop(), origin.v + cell.GetHardBottom(), view->height());
}

int16_t MoveToMeasure(int16_t staff, int16_t measure, MTM mode, const EHRECT* margins, bool redraw,
                      bool force_redraw, IU_TRACK_TYPE track) {
    MusicView* view = MusicView::with_focus();
    if (!view) return -1;
    if (mode == kThisMeasure && view->GetTmxView() == kPageView) turn_ahead_to(*view, measure);
    view->page_cache();
    if (mode == kStaffAbove || mode == kStaffBelow) {
        const int16_t cell =
            neighbour(find_imt(staff, measure, nullptr), mode == kStaffAbove ? -1 : 1, track);
        return ScrollImtIntoView(cell, margins, redraw, force_redraw);
    }
    if (mode != kThisMeasure) measure += mode == kMeasureBefore ? -1 : 1;
    if (measure < 1 || !MSPEC::Exist(measure)) return -1;
    if (FindMeasIMT(measure, nullptr) < 0) {
        turn_to(*view, measure);
        view->page_cache();
        force_redraw = false;
    }
    return ScrollImtIntoView(find_imt(staff, measure, nullptr), margins, redraw, force_redraw);
}

int16_t FindLeftmostIMT() { return std::max<int16_t>(topleft_imt(nullptr, false, kAnyTrack), 0); }

int16_t FindLeftmostMeasure() {
    const MusicView* view = MusicView::with_focus();
    if (view && is_endless(view->GetTmxView())) return view->GetCurrentMeasure();
    IMTRACKER cell;
    return topleft_imt(&cell, false, kAnyTrack) >= 0 ? cell.measure : int16_t(1);
}

// ---- zoom

int16_t GetNextHigherViewPercent(int16_t percent) {
    const int16_t* step = std::ranges::upper_bound(kZoomSteps, percent);
    return step == std::end(kZoomSteps) ? percent : *step;
}

int16_t GetNextLowerViewPercent(int16_t percent) {
    const int16_t* step = std::ranges::lower_bound(kZoomSteps, percent);
    return step == std::begin(kZoomSteps) ? percent : step[-1];
}

bool CalcFitInPageViewPercent(int16_t page, const EHRECT& area, int16_t& percent, bool width_only) {
    static constexpr DUNIT kSmallestArea = 108, kMargins = 36;
    const EPOINT size = shell::page_size(page);
    const DUNIT width = area.right - area.left, height = area.bottom - area.top;
    if (std::min(size.x, size.y) < kOvpuPerInch || std::min(width, height) < kSmallestArea) return false;
    const auto fitting = [](DUNIT room, OVPU length) {
        return int64_t{(room - kMargins).value} * kOvpuPerInch.value * 100 / HardContext().dots_per_inch_x /
               length.value;
    };
    const int64_t across = fitting(width, size.x);
    percent = saturated<int16_t>(width_only ? across : std::min(across, fitting(height, size.y)));
    return true;
}

void DoFitPageInWindow(bool width_only) {
    MusicView* view = MusicView::with_focus();
    int16_t percent = 0;
    if (!view || !CalcFitInPageViewPercent(view->GetCurrentPage(), view->GetMusicRect(), percent, width_only))
        return;
    view->Scale(percent);
    view->SetCurrentPage(view->GetCurrentPage());  // the first of a row
    view->SetHorizontalPageOffset(0);
    if (!width_only) view->SetVerticalOffset(0);
}
