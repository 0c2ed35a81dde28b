// Drawing the music into page caches, and painting from them.
#include <cmath>
#include <utility>

#include "app/shell/current_tool.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/music_view.h"
#include "app/shell/view/asks.h"
#include "app/shell/view/drawn_pages.h"
#include "app/shell/view/highlights.h"
#include "app/shell/view/layer_map.h"
#include "app/shell/view/page_aids.h"
#include "app/shell/view/paper.h"
#include "app/shell/view/print_look.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/display/display_list.h"
#include "engine/layout/passes/drawing.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/callbacks.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/find_cells.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/scoped_value.h"

using shell::DrawnPage;

namespace {

// Drawing goes to the screen, whatever was interrupted for it.
class OnScreen {
public:
    OnScreen(platform::Canvas& canvas, int16_t percent)
        : state_(GState::CurGState, fresh_state()), paint_(canvas, percent) {}

private:
    static GState fresh_state() {
        GState state;
        if (shell::in_print_look()) state.SetOutputState(kOutputLayout);
        return state;
    }

    StValue<GState> state_;
    PaintScope paint_;
};

class Recording {
public:
    Recording(DISPLIST& list, int16_t percent) : list_(list) { list.StartRecording(percent * 100); }
    ~Recording() { list_.StopRecording(); }

private:
    DISPLIST& list_;
};

bool tool_watches_drawing() {
    const OrvenaCallBackTable& calls = OrvenaCallBacks;
    return calls.entryDrawn || calls.stubDrawn || calls.smartShapeDrawn || calls.shapeDrawn;
}

bool meet(const platform::Rect& a, const platform::Rect& b, double within) {
    return a.left < b.right + within && b.left < a.right + within && a.top < b.bottom + within &&
           b.top < a.bottom + within;
}

// In the middle of a zoom the page was drawn at another percentage than it is painted.
void paint_selection(int16_t drawn_percent) {
    if (drawn_percent == 0) return;
    EGraphicsContextHard& context = HardContext();
    const float unzoom = 100.f / float(drawn_percent);
    for (const ERECT& r : SelectedMusicOnPage()) {
        const platform::Point from = context.place(float(r.left) * unzoom, float(r.top) * unzoom);
        const platform::Point to = context.place(float(r.right) * unzoom, float(r.bottom) * unzoom);
        context.canvas().fill_rectangle(
            {std::round(from.x), std::round(from.y), std::round(to.x), std::round(to.y)},
            on_canvas(HighlightColor()));
    }
}

}  // namespace

DrawnPage& MusicView::current() { return drawn_->get(kind_ == kPageView ? page_ : shell::kStretch); }

// ---- what is asked of the view

void MusicView::Invalidate(uint16_t mode, const EHRECT* part) {
    if (mode != kReplay) drawn_->mark_stale();
    if (mode != kReplay || !part) return invalidate();
    invalidate({double(part->left), double(part->top), double(part->right), double(part->bottom)});
}

void MusicView::InvalidateEdited(uint16_t mode) {
    if (mode != kReplay) drawn_->mark_edited();
    invalidate();
}

void MusicView::InvalidateSelection() {
    drawn_->mark_selected();
    invalidate();
}

void MusicView::Redraw(uint16_t mode) {
    Invalidate(mode);
    page_cache();
}

void MusicView::Validate() { current().stale = false; }

void MusicView::EnablePaint(bool enable) {
    if (!enable)
        ++paint_disabled_;
    else if (paint_disabled_ > 0 && --paint_disabled_ == 0)
        invalidate();
}

EPage& MusicView::page_cache() {
    const StWindowFocus focus(window_);
    bring_up_to_date(Wanted::kReports);
    return current().cache;
}

void MusicView::overlay_changed(const EFRECT& place, float around) {
    const platform::Rect paper = current_paper();
    const double scale = dots(1);
    invalidate({paper.left + place.left * scale - around, paper.bottom - place.top * scale - around,
                paper.left + place.right * scale + around, paper.bottom - place.bottom * scale + around});
}

// ---- drawing

void MusicView::bring_up_to_date(Wanted wanted) {
    if (drawing_ || !GetPaintEnabled() || DISPLIST::pCurrentRecordingList) return;
    DrawnPage& before = current();
    const bool reports_hold = before.percent == GetViewPercent() || wanted == Wanted::kPicture;
    if (before.playable() && reports_hold && (before.known_to_tool || !active_)) return;

    const StValue busy(drawing_, true);
    if (!before.playable()) {
        if (kind_ == kPageView) EnsureLayout(curIUpage, page_);
        ScaleScrollers();
        if (kind_ == kPageView && !placed_.empty())
            drawn_->drop_stale(placed_.front().number, placed_.back().number);
    }
    update_NoteWindow(current());
    drawn_->trim(placed_.size());
}

void MusicView::update_NoteWindow(DrawnPage& drawn) {
    highlights_->clear();
    if (active_) {
        CurrentTool().DoPreUpdate(kUpdateAll);
        CurrentTool().DoUpdateBegin();
        CurrentTool().DoBuildPrepare();
    }
    const bool zoomed = drawn.percent != GetViewPercent();
    if (!drawn.playable() || (zoomed && kind_ != kPageView) || (active_ && tool_watches_drawing())) {
        draw(drawn, current_paper());
        SyncMusicOrigin();
    } else if (zoomed) {
        zoom_reports(drawn);
    }
    drawn.known_to_tool = active_;
    if (active_) {
        CurrentTool().DoBuildDone();
        CurrentTool().DoUpdateDone();
        CurrentTool().DoPostUpdate();
    }
}

void MusicView::draw(DrawnPage& drawn, const platform::Rect& paper) {
    const bool for_tool = active_ && &drawn == &current();
    const StValue watchers(OrvenaCallBacks, for_tool ? OrvenaCallBacks : OrvenaCallBackTable());
    const StCurrentEPage filled(drawn.cache);
    platform::Canvas no_ink;
    const OnScreen screen(no_ink, GetViewPercent());
    set_origin(paper);

    if (kind_ == kPageView)
        EnsureLayout(curIUpage, drawn.number);
    else
        SpaceStaleMeasures();
    if (!drawn.intact() || drawn.percent != GetViewPercent() || drawn.zoom.applied() ||
        drawn.cache.staffList != (kind_ == kPageView ? curIUpage : scroll_list()) || kind_ == kLayerMapView ||
        tool_watches_drawing())
        drawn.kept.forget();
    const bool partly = drawn.kept.hold_on(drawn.cache);
    drawn.zoom.forget();
    if (!partly) {
        drawn.cache.ClearEPage();
        drawn.cache.SetPageNum(drawn.number);
    }
    {
        const Recording recording(drawn.cache.list(), GetViewPercent());
        const EHRECT sheet{DUNIT(paper.top), DUNIT(paper.left), DUNIT(paper.bottom), DUNIT(paper.right)};
        if (!partly) DISPLIST::AddToDisplayList(DLDATA_DRAWPAPER{sheet, sheet});
        if (kind_ == kPageView)
            DrawPage(drawn.cache, curIUpage, drawn.kept);
        else if (kind_ == kLayerMapView)
            shell::draw_layer_map(scroll_list(), measure_, length_of(width()));
        else
            draw_stretch(drawn);
    }
    drawn.changes.skip();
    drawn.percent = GetViewPercent();
    drawn.stale = false;
}

void MusicView::zoom_reports(DrawnPage& drawn) {
    SyncMusicOrigin();
    drawn.zoom.apply(drawn.cache, GetViewPercent() * 100);
    drawn.percent = GetViewPercent();
}

void MusicView::draw_stretch(DrawnPage& drawn) {
    constexpr double kRounding = 2;  // dots
    const double reach = width() + kRounding - x_of(0) + std::exchange(dots_ahead_, 0);
    // On the page as it is drawn, so with the zoom in it.
    const ERECT area{0, 0, length_of(reach) * (GetViewPercent() / 100.0), 0};
    DrawScrollView(drawn.cache, stretch_start_, &area, scroll_list(), GetViewPercent(), &drawn.kept);

    IMTRACKER cell;
    const std::optional<Anchor> anchor = std::exchange(anchor_, std::nullopt);
    if (anchor && FindMeasIMT(anchor->measure, &cell) >= 0) shift_ += rounded(x_of(cell.x) - anchor->x);
    if (stretch_start_ == 1) shift_ = std::max(shift_, 0);
}

void MusicView::draw_other_pages() {
    if (drawing_ || !GetPaintEnabled() || DISPLIST::pCurrentRecordingList) return;
    for (const PlacedPage& page : placed_)
        if (DrawnPage& drawn = drawn_->get(page.number); !drawn.playable()) draw(drawn, paper_of(page));
}

// ---- painting

void MusicView::paint(platform::Canvas& canvas, const platform::Rect& dirty) {
    const StWindowFocus focus(window_);
    bring_up_to_date(Wanted::kPicture);
    if (is_endless(kind_)) scroll_stretch(0);  // the view may have grown
    draw_other_pages();

    const OnScreen screen(canvas, GetViewPercent());
    canvas.clip(dirty);
    if (kind_ != kPageView) {
        shell::paint_paper(canvas, dirty);
        return paint_music(current(), current_paper());
    }
    constexpr double kShadow = 12;
    shell::paint_desk(canvas, dirty);
    for (const PlacedPage& page : placed_)
        if (meet(paper_of(page), dirty, kShadow)) shell::paint_sheet(canvas, paper_of(page));
    for (const PlacedPage& page : placed_) {
        DrawnPage& drawn = drawn_->get(page.number);
        if (!shell::in_print_look()) shell::paint_page_aids(canvas, drawn.cache, paper_of(page));
        paint_music(drawn, paper_of(page));
    }
}

void MusicView::paint_music(DrawnPage& drawn, const platform::Rect& paper) {
    const bool has_overlay = &drawn == &current() && !shell::in_print_look();
    const StCurrentEPage painted(drawn.cache);
    set_origin(paper);
    if (!shell::in_print_look()) paint_selection(drawn.percent);
    if (has_overlay) overlay_.paint_below_music();
    if (drawn.cache.list().GetMode() == DISPLIST::kIdle)
        drawn.cache.list().PlayDisplayList(GetViewPercent() * 100);
    if (has_overlay) overlay_.paint_above_music();
}
