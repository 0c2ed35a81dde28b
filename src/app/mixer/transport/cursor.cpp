#include "app/mixer/transport/cursor.h"

#include <algorithm>

#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/shell/view_positions.h"
#include "app/tools/page_overlay.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/playback/asks.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/notices.h"
#include "engine/playback/run/clicks.h"
#include "engine/playback/run/playback.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"

// The cells of one measure in one system.
struct KC_NewPlaybackCursor::Column {
    const IMTRACKER *top = nullptr, *bottom = nullptr;

    // On the current page; of a measure that is split between two systems, the piece that holds the point.
    explicit Column(MEASPOINT point) {
        for (int16_t index = 0; index < CountIMT(); ++index) {
            const IMTRACKER& cell = GetIMTReport(index)->cell;
            if (cell.measure != point.measure) continue;
            if (!top || (cell.system != top->system && cell.IMTStartODU() <= point.odu)) top = bottom = &cell;
            if (cell.system != top->system) continue;
            if (cell.hard.topLine < top->hard.topLine) top = &cell;
            if (cell.hard.bottom > bottom->hard.bottom) bottom = &cell;
        }
    }
};

namespace {

// The line, and above it a pointer of strokes that get shorter.
std::vector<OverlayItem> cursor_items(FPOINT top, FPOINT bottom) {
    constexpr float kOverStaves = 36, kPointerHeight = 28, kPointerHalfWidth = 16, kStrokeEvery = 2;  // OVPU
    constexpr float kLineDots = 2;
    const ECOLOR color = GetOrvenaItemColor(ECI_PLAYBACK_CURSOR);
    const float x = top.x, tip = top.y + kOverStaves;
    std::vector items{OverlayItem::line({x, tip}, {x, bottom.y - kOverStaves}, color, kLineDots)};
    for (float up = 0; up <= kPointerHeight; up += kStrokeEvery) {
        const float half = kPointerHalfWidth * up / kPointerHeight;
        items.push_back(OverlayItem::line({x - half, tip + up}, {x + half, tip + up}, color, kLineDots));
    }
    return items;
}

const Listener kCursorComes(notices::playback_starts, Turn::kViews, [](MEASPOINT start, int16_t, ODU) {
    if (ScrollingPlaybackOverride && GetSelectedDocumentWindow()) gPlaybackCursor.emplace(start);
});
const Listener kCursorGoes(notices::playback_ends, Turn::kViews, [] { gPlaybackCursor.reset(); });

}  // namespace

bool PlayCursorFollows() { return gPlaybackCursor.has_value(); }

KC_NewPlaybackCursor::KC_NewPlaybackCursor(MEASPOINT start)
    : window_(GetSelectedDocumentWindow()), start_(start), items_(window_->GetMusicView().overlay()) {
    constexpr int kFramePeriod = 16;  // ms
    ClearCurrentRegion();
    show_at(start);
    if (GetPlaybackON()) frames_.repeat(kFramePeriod);
}

KC_NewPlaybackCursor::~KC_NewPlaybackCursor() {
    if (window_ == GetSelectedDocumentWindow()) RestoreCurrentRegion(selection_);
}

void KC_NewPlaybackCursor::UpdateCursor() {
    const MidiPlace place = etimeMIDI(kMusicQueue);
    if (!place.measure || place.position < GetCountoffTimeODU()) return show_at(start_);
    show_at({place.measure, place.markerOffset + std::max(place.position - place.markerPosition, ODU())});
}

void KC_NewPlaybackCursor::show_at(MEASPOINT point) {
    if (window_ != GetCurrentDocumentWindow() || !MSPEC::Exist(point.measure)) return items_.clear();
    MusicView& view = window_->GetMusicView();
    int16_t first = point.measure, last = point.measure;
    const bool in_rest = view.GetTmxView() == kPageView && FindMultiMeasureRests(first, last, &first, &last);
    const MEASPOINT drawn = in_rest ? MEASPOINT(first, 0) : point;

    view.page_cache();
    if (!Column(drawn).top && std::exchange(in_sight_, {drawn.measure}).measure != drawn.measure) {
        MoveToMeasure(0, drawn.measure);
        view.page_cache();
    }
    if (const Column column(drawn); column.top) bring_into_sight(column);
    const Column column(drawn);  // scrolling may have drawn other cells
    if (!column.top) return items_.clear();

    const IMTRACKER& cell = *column.top;
    OVPU x = cell.x;
    if (in_rest) {
        const double length = std::max(MSPEC(point.measure).GetMeasureDuration().value, 1);
        const double measures = point.measure - first + std::min(point.odu.value / length, 1.0);
        x += OVPU(int32_t(cell.width.value * measures / (last - first + 1)));
    } else {
        x += cell.IMTOduToOvpu(point.odu, true);
    }
    items_.set(cursor_items(ToOverlay(cell.CellToDevice({x, cell.topLine})),
                            ToOverlay(column.bottom->CellToDevice({x, column.bottom->bottomLine}))));
}

// Once for each measure. What has to be scrolled to comes to the top left, so that what follows shows too.
void KC_NewPlaybackCursor::bring_into_sight(const Column& column) {
    constexpr int32_t kLeftMargin = 30, kTopMargin = 50;  // dots
    const Spot spot{column.top->measure, column.top->system};
    if (std::exchange(in_sight_, spot) == spot) return;
    MusicView& view = window_->GetMusicView();
    const EHPOINT origin = view.CalcMusicOrigin();
    const int32_t left = (origin.h + column.top->hard.left).value,
                  right = (origin.h + column.top->hard.right).value;
    const int32_t top = (origin.v + column.top->hard.topLine).value,
                  bottom = (origin.v + column.bottom->hard.bottom).value;
    const bool is_beside = left < 0 || right > view.width();
    if (view.GetTmxView() != kPageView) {
        if (is_beside) view.SetCurrentMeasure(spot.measure);
    } else {
        if (is_beside) view.SetHorizontalPageOffset(view.GetHorizontalPageOffset() + left - kLeftMargin);
        if (top < kTopMargin || bottom > view.height())
            view.SetVerticalOffset(view.GetVerticalOffset() + top - kTopMargin);
    }
    view.page_cache();
}
