#include "app/tools/regions/region_band.h"

#include <algorithm>
#include <optional>

#include "app/editing/cell_geometry.h"
#include "app/editing/notes/quantized_points.h"
#include "app/editing/notes/whole_entries.h"
#include "app/editing/region_highlight.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/shell/tool_messages.h"
#include "app/shell/track_mouse.h"
#include "app/tools/page_overlay.h"
#include "app/tools/regions/notes_under_mouse.h"
#include "app/tools/selection.h"
#include "engine/reports/page.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "platform/event_loop.h"

namespace {

EHRECT Between(EHPOINT a, EHPOINT b) {
    return {std::min(a.v, b.v), std::min(a.h, b.h), std::max(a.v, b.v), std::max(a.h, b.h)};
}

// The staff lines of a cell, in the view.
EHRECT BoxOf(const IMTRACKER& cell) {
    const EHPOINT origin = GetDeviceOrigin();
    return {origin.v + cell.hard.topLine, origin.h + cell.hard.left, origin.v + cell.hard.bottom,
            origin.h + cell.hard.right};
}

bool Touches(const EHRECT& band, const EHRECT& box) {
    return band.top <= box.bottom && box.top <= band.bottom && band.left < box.right && box.left < band.right;
}

void IncludeSlot(TMXREGION& region, int16_t slot) {
    region.start.slot = std::min(region.start.slot, slot);
    region.end.slot = std::max(region.end.slot, slot);
}

void KeepRestsWhole(TMXREGION& region) {
    FixStartOfMMRests(region);
    if (const int16_t last = GetEndMeasure(region.end.measure); last != region.end.measure)
        region.end.measure = last, region.end.odu = kMeasureEnd;
}

// Dots to scroll at each tick for a mouse near or beyond an edge: the further out, the faster.
int32_t Pull(DUNIT mouse, DUNIT end) {
    constexpr int32_t kEdge = 8, kFastest = 80;
    const int32_t beyond = std::min(mouse.value - kEdge, 0) + std::max(mouse.value - (end.value - kEdge), 0);
    return std::clamp(beyond, -kFastest, kFastest);
}

class MeasDragSelector : public TmxTrackMouse {
public:
    MeasDragSelector(MusicView& view, bool by_position, bool tap_tempo)
        : view_(view), by_position_(by_position), tap_tempo_(tap_tempo) {}

    EHRECT last_band;

private:
    static constexpr int kTickMilliseconds = 25;
    static constexpr int kTicksBeforeTurn = 20;  // at the end of a page
    static constexpr DUNIT kFarAway = 20000;

    // The band's fixed corner hangs on the nearest cell, since the music moves under it.
    bool StartDrag() override {
        if (GetClosestIMT(drag().start, &anchor_cell_, {}, {.tapTempo = tap_tempo_}) < 0) return false;
        const EHRECT box = BoxOf(anchor_cell_);
        anchor_offset_ = {drag().start.v - box.top, drag().start.h - box.left};
        anchor_time_ = TimeOfHeadAt(anchor_cell_, drag().start.h);
        return true;
    }

    bool TrackCallBack() override {
        if (!drag().moved && !IsRealDrag(Between(drag().start, drag().current))) return false;
        if (!ticker_.running()) ticker_.repeat(kTickMilliseconds);
        Select();
        return true;
    }

    bool EndDrag() override {
        ticker_.stop();
        band_.Hide();
        return true;
    }

    void Scroll() {
        const EHRECT bounds = view_.GetMusicRect();
        const int32_t right = Pull(drag().current.h, bounds.right),
                      down = Pull(drag().current.v, bounds.bottom);
        const int32_t before = view_.GetVerticalOffset();
        if (right || down) view_.PixelScroll(right, down);
        ticks_at_end_ = down && view_.GetVerticalOffset() == before ? ticks_at_end_ + 1 : 0;
        if (ticks_at_end_ == kTicksBeforeTurn) {
            ticks_at_end_ = 0;
            view_.PageUpDown(down < 0);
        }
        if (right || down) Select();
    }

    bool AnchorComesBefore() const {
        IMTRACKER first;
        return GetIMT(0, &first) && anchor_cell_.measure < first.measure;
    }

    // Nothing while it is on another page, or scrolled far away.
    std::optional<EHPOINT> Anchor() const {
        IMTRACKER cell;
        if (find_imt(anchor_cell_.staff, anchor_cell_.measure, &cell) < 0) return {};
        const EHRECT box = BoxOf(cell);
        return EHPOINT{box.top + anchor_offset_.v, box.left + anchor_offset_.h};
    }

    EHPOINT DistantAnchor() const {
        const DUNIT far = AnchorComesBefore() ? -kFarAway : kFarAway;
        if (view_.GetTmxView() == kPageView) return {far, far};
        return {GetDeviceOrigin().v + anchor_cell_.hard.topLine + anchor_offset_.v, far};
    }

    void ReachToAnchor(TMXREGION& region) const {
        const bool before = AnchorComesBefore();
        TMXMUSICPOINT& edge = before ? region.start : region.end;
        edge.measure = anchor_cell_.measure;
        edge.odu = by_position_ ? anchor_time_ : before ? GetMeasureStart(edge.measure) : kMeasureEnd;
        if (view_.GetTmxView() == kPageView) IncludeSlot(region, MusicPointOf(anchor_cell_, 0).slot);
        KeepRestsWhole(region);
    }

    void Select() {
        view_.MakePageCurrentAt(ToViewPoint(drag().current));
        view_.page_cache();
        view_.SyncMusicOrigin();
        const std::optional<EHPOINT> anchor = Anchor();
        const EHRECT band = Between(anchor.value_or(DistantAnchor()), drag().current);
        band_.Show(RubberBand(band));
        last_band = band;

        TMXREGION region;
        const bool touches = RectSelectMass(region, band, false, tap_tempo_);
        if (!anchor && !touches) return;
        if (by_position_ && touches) {
            TakeTimesOfFrame(region, band.left, band.right);
            KeepRestsWhole(region);
        }
        if (!anchor) ReachToAnchor(region);
        if (by_position_) KeepEntriesWhole(region);
        SelectRegion(region);
    }

    MusicView& view_;
    const bool by_position_, tap_tempo_;
    IMTRACKER anchor_cell_;
    EHPOINT anchor_offset_;
    ODU anchor_time_;
    int ticks_at_end_ = 0;
    PageOverlay band_;
    platform::Timer ticker_{[this] { Scroll(); }};
};

}  // namespace

bool IsRealDrag(const EHRECT& band) {
    constexpr DUNIT kTremble = 5;
    return band.right - band.left > kTremble || band.bottom - band.top > kTremble;
}

bool RectSelectMass(TMXREGION& region, const EHRECT& band, bool by_position, bool tap_tempo) {
    region = {};
    const IMTRACKER *first = nullptr, *last = nullptr;
    for (const IMTREPORT& report : GetCurrentEPagePtr()->cells) {
        const IMTRACKER& cell = report.cell;
        if (cell.trackType == kAudioTrack || (cell.staff == kTapTempoStaff && !tap_tempo)) continue;
        if (!Touches(band, BoxOf(cell))) continue;
        const TMXMUSICPOINT point = MusicPointOf(cell, GetMeasureStart(cell.measure));
        if (!first) first = &cell, region.start = region.end = point;
        last = &cell;
        IncludeSlot(region, point.slot);
    }
    if (!first) return false;
    region.end.measure = last->measure;
    region.end.odu = kMeasureEnd;
    if (by_position && IsRealDrag(band)) {
        region.start.odu = CalcODUFromX(*first, band.left);
        region.end.odu = CalcODUFromX(*last, band.right);
    }
    KeepRestsWhole(region);
    return true;
}

bool DragSelectRegion(EHPOINT start, bool by_position, bool tap_tempo, EHRECT* band) {
    MusicView* view = GetCurrentMusicView();
    if (!view) return false;
    MeasDragSelector selector(*view, by_position, tap_tempo);
    const bool dragged = selector.TrackMouse(start);
    if (band) *band = selector.last_band;
    return dragged;
}
