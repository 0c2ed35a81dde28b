// To another kind of view, another part, a bookmark.
#include <algorithm>

#include "app/shell/documents/bookmark.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/music_view.h"
#include "app/shell/notices.h"
#include "app/shell/view/drawn_pages.h"
#include "app/shell/view/tool_aside.h"
#include "app/shell/view_positions.h"
#include "engine/layout/pages/linked_parts.h"
#include "engine/layout/update.h"
#include "engine/reports/find_cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/undo/edits.h"

// ---- kinds of view

void MusicView::SetTmxView(TMXVIEW kind) {
    if (kind == kind_ || (kind == kStudioView && withholds_studio_view)) return;
    const StWindowFocus focus(window_);
    {
        const shell::ToolAside aside(*this);
        if (kind == kPageView) {
            ToPageView(0);
        } else {
            const int16_t measure = kind_ == kPageView ? first_measure_in_sight() : measure_;
            kind_ = kind;
            ToScrollView(measure);
        }
        Redraw();
    }
    if (active_) CurrentTool().DoChangeView(kind);
}

// Page 0 is that of the current measure, which comes into sight.
void MusicView::ToPageView(int16_t page) {
    constexpr int kAround = 32;  // dots
    kind_ = kPageView;
    across_ = down_ = shift_ = 0;
    drawn_->mark_stale();
    Edit edit(kUndoNameLayout);
    RefreshMultiMeasureRests(curIUpage, 1, CountMeasures(), false);
    edit.end();
    EnsureLayout(curIUpage, std::max<int16_t>(page, 1));
    page_ = first_page_ = std::max<int16_t>(page ? page : FindPage(measure_), 1);
    Redraw();

    IMTRACKER cell;
    if (page || FindMeasIMT(measure_, &cell) < 0) return;
    if (kPageMargin + double(cell.GetHardRight()) > width())
        SetHorizontalPageOffset(cell.GetHardLeft().value - kAround);
    if (kPageMargin + double(cell.GetHardBottom()) > height() / 2)
        SetVerticalOffset(cell.GetHardTop().value - kAround);
}

void MusicView::ToScrollView(int16_t measure) {
    if (kind_ == kPageView) kind_ = kScrollingView;
    curIUscroll = scroll_list();
    across_ = down_ = 0;
    drawn_->mark_stale();
    ScaleScrollers();
    SetCurrentMeasure(measure);
    moved();
}

int16_t MusicView::first_measure_in_sight() {
    const EHPOINT origin = CalcMusicOrigin();
    const TMXLIST<IMTREPORT>& cells = page_cache().cells;
    for (const IMTREPORT& report : cells)
        if (origin.h + report.cell.GetHardLeft() > 0 && origin.v + report.cell.GetHardTop() > 0)
            return report.cell.measure;
    return cells.count() ? cells[0].cell.measure : int16_t(1);
}

// In scroll view, with so much room above it.
void MusicView::show_staff_at_top(int16_t staff, OVPU above) {
    INSTUSED slot;
    if (GetIUSlotFromInst(scroll_list(), staff, kAnyTrack, &slot))
        SetVerticalOffset(top_margin() + rounded(dots(-slot.separation - above)));
}

// ---- parts

void MusicView::SetCurrentOrvenaPart(int16_t part, int16_t staff, int16_t measure) {
    const StWindowFocus focus(window_);
    const shell::ToolAside aside(*this);
    // The cache answers only for the part that it was drawn for.
    ::SetCurrentOrvenaPart(part_, false);
    if (IMTRACKER cell; (!staff || !measure) && topleft_imt(&cell, false, kAnyTrack) >= 0)
        staff = cell.staff, measure = cell.measure;

    if (part && !KCPartDefinition::Exist(uint16_t(part))) part = 0;
    part_ = part;
    ::SetCurrentOrvenaPart(part_, false);
    RefreshForPartIDChange(staff, measure);
    UpdateTitleBar();
}

void MusicView::RefreshForPartIDChange(int16_t staff, int16_t measure) {
    const StWindowFocus focus(window_);
    const shell::ToolAside aside(*this);
    RecalcPart(uint16_t(part_));
    measure_ = stretch_start_ = std::max<int16_t>(measure, 1);
    shift_ = 0;
    if (kind_ == kPageView) {
        ToPageView(0);
        if (IMTRACKER cell; measure) ScrollImtIntoView(find_imt(staff, measure, &cell));
    } else {
        ToScrollView(measure_);
        show_staff_at_top(staff, length_of(top_margin()));
        Redraw();
    }
    notices::view_kind_changed();
}

// ---- bookmarks

void MusicView::DoBookmark(const BOOKMARK& bookmark) {
    constexpr OVPU kAboveStaff = 96;
    if (bookmark.viewKind != kPageView && bookmark.viewKind != kScrollingView) return;
    const StWindowFocus focus(window_);
    // Beforehand: wherever the tool scrolls for it, the bookmark has the last word.
    if (active_ && kind_ != bookmark.viewKind) CurrentTool().DoChangeView(bookmark.viewKind);
    const bool across = bookmark.positionFlags & BOOKMARK::kSetsHorizontal;
    const bool down = bookmark.positionFlags & BOOKMARK::kSetsVertical;
    {
        const shell::ToolAside aside(*this);
        if (bookmark.options & BOOKMARK::kSetsPercent) change_percent(bookmark.viewPercent);
        if (bookmark.viewKind == kPageView) {
            if (kind_ != kPageView) ToPageView(bookmark.where);
            SetCurrentPage(bookmark.where);
            if (across) SetHorizontalPageOffset(kPageMargin + rounded(dots(OVPU(bookmark.horizontal))));
            if (down) SetVerticalOffset(kPageMargin + rounded(dots(OVPU(bookmark.vertical))));
        } else {
            const auto list = uint16_t(bookmark.vertical);
            if (down && INSTUSED::Exist(list, 0)) curIUscroll = scrollViewIUCmper = list;
            if (!is_endless(kind_)) kind_ = kScrollingView, down_ = 0;
            const int32_t kept = down_;
            ToScrollView(bookmark.where);
            SetVerticalOffset(kept);
            if (across) show_staff_at_top(bookmark.horizontal, kAboveStaff);
        }
        page_cache();
    }
}
