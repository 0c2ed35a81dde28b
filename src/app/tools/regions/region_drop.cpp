#include "app/tools/regions/region_drop.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "app/editing/cell_geometry.h"
#include "app/editing/clips/timeline.h"
#include "app/editing/notes/quantized_points.h"
#include "app/editing/region_highlight.h"
#include "app/shell/commands/key_state.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/music_view.h"
#include "app/shell/tool_messages.h"
#include "app/shell/track_mouse.h"
#include "app/tools/page_overlay.h"
#include "app/tools/regions/notes_under_mouse.h"
#include "app/tools/regions/region_band.h"
#include "engine/reports/cell.h"
#include "engine/reports/page_space.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
#include "platform/windows/cursors.h"

namespace {

constexpr int16_t kInsertionCursor = 210;
constexpr ECOLOR kStackColor{0x2000, 0xA000, 0x4000}, kInsertionColor{0xFFFF, 0, 0};

ODU OffsetInBeat(const TMXMUSICPOINT& point) {
    const TIMESIG metre(GetInst(point), point.measure);
    return point.odu - metre.GetBeatStart(metre.FindBeat(point.odu));
}

std::vector<EHRECT> RectsInView(const TMXREGION& region, bool tap_tempo) {
    std::vector<EHRECT> rects;
    for (const ERECT& r : RegionRects(region, tap_tempo)) {
        const EHPOINT from = page_to_device({r.left, r.top}), to = page_to_device({r.right, r.bottom});
        rects.push_back({from.v, from.h, to.v, to.h});
    }
    return rects;
}

class MeasDragMover : public TmxTrackMouse {
public:
    MeasDragMover(const TMXREGION& source, EHPOINT start, bool tap_tempo, RegionDrop& drop)
        : source_(source), tap_tempo_(tap_tempo), drop_(drop) {
        ComputeDropPoint(start, taken_at_);
    }

    bool inserts() const { return drop_.insertion && GetTamsorKeyState(TMXMODKEY_COMMAND); }
    bool at_source() const { return drop_.window == &home_ && drop_.point == source_.start; }

private:
    bool TrackCallBack() override {
        const EHPOINT way = drag().total.dots;
        if (!drag().moved && !IsRealDrag({0, 0, DUNIT(std::abs(way.v.value)), DUNIT(std::abs(way.h.value))}))
            return false;
        SetMacCursor(inserts() ? kInsertionCursor : int16_t(platform::kArrowCursor));
        drop_.window = nullptr;
        shown_.Hide();
        const platform::Point on_screen = home_.GetMusicView().to_screen(ToViewPoint(drag().current));
        for (DocumentWindow* window : DocumentWindow::all()) {
            const MusicView& view = window->GetMusicView();
            const EHPOINT mouse = ToEHPOINT(view.from_screen(on_screen));
            if (!view.HitTest(mouse)) continue;
            if (drop_.other_documents || &window->document() == &home_.document()) Hover(*window, mouse);
            break;
        }
        return true;
    }

    void Hover(DocumentWindow& window, EHPOINT mouse) {
        const StWindowFocus focus(window);
        window.GetMusicView().page_cache();
        std::vector<OverlayItem> items = Outline(mouse);
        if (ComputeDropPoint(mouse, drop_.point) && !MULTIMEASREST::IsMusicPointInRest(drop_.point)) {
            drop_.window = &window;
            if (&window == &home_ && drop_.point == taken_at_ && !inserts()) drop_.point = source_.start;
            AddTarget(items);
        }
        shown_.Show(std::move(items));
    }

    bool ComputeDropPoint(EHPOINT mouse, TMXMUSICPOINT& point) const {
        IMTRACKER cell;
        if (HitTestIMT(mouse, {.tapTempo = tap_tempo_}, &cell) < 0) return false;
        if (whole_measures_) {
            point = MusicPointOf(cell, GetMeasureStart(cell.measure));
            return true;
        }
        point = MusicPointOf(cell, TimeOfDrop(cell, mouse));
        DoQuantizePoint(kDropPoint, point, beat_offset_, false);
        point.odu = std::max(point.odu, GetMeasureStart(point.measure));
        // A tuplet can take in shorter music. All other takes its place.
        const int16_t staves[] = {GetInst(point)};
        const ODU start = clips::WritableEdge(staves, point.measure, point.odu, clips::Outward::kBack);
        if (duration_ >= clips::WritableEdge(staves, point.measure, point.odu, clips::Outward::kOn) - start)
            point.odu = start;
        return true;
    }

    TMXREGION Target(bool stack) const {
        TMXREGION target{drop_.point, drop_.point};
        if (stack) {
            target.end.measure += source_.end.measure - source_.start.measure;
            target.end.odu = kMeasureEnd;
        } else {
            CalcMusicRegion(target, drop_.point, duration_);
        }
        target.end.slot += source_.end.slot - source_.start.slot;
        return target;
    }

    void AddTarget(std::vector<OverlayItem>& items) const {
        constexpr float kLineWidth = 3;
        const bool stack = whole_measures_ && IsStackSelection(source_, drop_.point);
        const std::vector<EHRECT> rects = RectsInView(Target(stack), tap_tempo_);
        if (!inserts()) {
            for (const EHRECT& rect : rects)
                items.push_back(
                    OverlayItem::frame(ToOverlay(rect), stack ? kStackColor : kGuideColor, kLineWidth));
        } else if (!rects.empty()) {
            EHRECT bar = rects.front();
            for (const EHRECT& rect : rects)
                if (rect.left == bar.left) bar.bottom = std::max(bar.bottom, rect.bottom);
            items.push_back(OverlayItem::line(ToOverlay(EHPOINT{bar.top, bar.left}),
                                              ToOverlay(EHPOINT{bar.bottom, bar.left}),
                                              stack ? kStackColor : kInsertionColor, kLineWidth));
        }
    }

    // It hangs at the mouse by the middle of its first left edge.
    std::vector<OverlayItem> Outline(EHPOINT mouse) const {
        std::vector<OverlayItem> items;
        for (const EHRECT& r : outline_) {
            const DUNIT right = mouse.h - outline_[0].left;
            const DUNIT down = mouse.v - (outline_[0].top + outline_[0].bottom) / 2;
            items.push_back(OverlayItem::frame(
                ToOverlay(EHRECT{r.top + down, r.left + right, r.bottom + down, r.right + right}),
                kGuideColor));
        }
        return items;
    }

    const TMXREGION source_;
    const bool tap_tempo_;
    RegionDrop& drop_;
    DocumentWindow& home_ = *GetCurrentDocumentWindow();
    const bool whole_measures_ = IsFullMeasureSelection(source_);
    const ODU duration_ = CalcRegionDuration(source_), beat_offset_ = OffsetInBeat(source_.start);
    const std::vector<EHRECT> outline_ = RectsInView(source_, tap_tempo_);
    TMXMUSICPOINT taken_at_ = {};  // what is dropped there again hasn't been moved
    PageOverlay shown_;
};

}  // namespace

DragOutcome DragRegion(const TMXREGION& source, EHPOINT start, bool tap_tempo, RegionDrop& drop) {
    MeasDragMover mover(source, start, tap_tempo, drop);
    if (!mover.TrackMouse(start)) return DragOutcome::kOnlyClicked;
    return drop.window && (!mover.at_source() || mover.inserts()) ? DragOutcome::kDropped
                                                                  : DragOutcome::kAbandoned;
}
