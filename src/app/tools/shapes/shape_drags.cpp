#include "app/tools/shapes/shape_drags.h"

#include <cmath>

#include "app/shell/current_view.h"
#include "app/shell/life/program_options.h"
#include "app/shell/music_view.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "app/tools/shapes/shape_moves.h"
#include "app/tools/shapes/shape_preview.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/scoped_value.h"
#include "texts/4200-shape-edits.h"

namespace {

using LoggedSegments = std::vector<LOGSHAPE>;

// Answers the shapes that have changed.
std::set<uint16_t> store_segments(const LoggedSegments& segments, int32_t undo_name) {
    std::set<uint16_t> changed;
    Edit edit(undo_name);
    for (const LOGSHAPE& log : segments)
        if (log.SaveLogShape()) changed.insert(log.shape().number);
    edit.end();
    if (!changed.empty()) NewUpdateMusicView(kUpdateSoon);
    return changed;
}

void show_stored_shapes() {
    if (MusicView* view = GetCurrentMusicView()) view->page_cache();
    BuildSmartShapeSel();
}

// Shows what `after` makes of each way of the mouse, and stores the last.
class SSTRACKMOUSE : private TmxTrackMouse {
public:
    struct Manner {
        TConstrainCode constraint = kConstrainByShift;
        bool free_of_axes = false;  // whatever gAutoConstrain says
        bool with_region = false;
        bool crosshairs = false;  // in the place of the cursor
        double dead_zone = 0;     // dots
    };
    SSTRACKMOUSE(Manner manner, std::function<LoggedSegments(EHPOINT dots)> after)
        : manner_(manner), after_(std::move(after)), preview_(std::in_place, manner.with_region) {}

    // Whether the mouse has moved.
    bool follow(EHPOINT start) {
        const StValue automatic(gAutoConstrain, gAutoConstrain && !manner_.free_of_axes);
        return TrackMouse(start, manner_.constraint, manner_.crosshairs);
    }
    void store(int32_t undo_name) {
        for (const uint16_t shape : store_segments(segments, undo_name)) preview_->stored(shape);
        preview_.reset();
        show_stored_shapes();
    }

    LoggedSegments segments;

private:
    bool TrackCallBack() override {
        const EHPOINT way = drag().total.dots, step = drag().step.dots;
        if (!drag().moved && std::hypot(way.h.value, way.v.value) <= manner_.dead_zone) return false;
        preview_->show(segments = after_(way));
        if (!manner_.crosshairs) return true;
        for (SELECTIONS& record : SelectTable().selected()) record.MoveSelectHandle(step.h, step.v);
        SelectTable().DrawSelectionCrosshairs(true);
        return true;
    }
    bool EndDrag() override { return SelectTable().DrawSelectionCrosshairs(false), true; }

    const Manner manner_;
    const std::function<LoggedSegments(EHPOINT)> after_;
    std::optional<ShapePreview> preview_;
};

LoggedSegments load_selected_segments() {
    LoggedSegments segments;
    for (const ShapeHandle& handle : SelectedShapeHandles())
        if (std::optional<LOGSHAPE> log = handle.load()) segments.push_back(std::move(*log));
    return segments;
}

EPOINT nudge_on_staff(int32_t arrow, const LOGSHAPE& log) {
    const ESCALING before;
    GState::CurGState.SetOrvenaScaling(log.aspect.horizontal, log.aspect.vertical, false);
    return KEYNUDGE(arrow).ToOVPU();
}

// An end that goes sideways is seen to.
EPOINT visible_nudge(const EPOINT step, const LOGSHAPE& log) {
    constexpr int kMostSteps = 64;
    const EPOINT from = log.points.ends[log.tracked()].point;
    const auto dot = [&](OVPU by) { return StaffPoint{{from.x + by, from.y}, log.aspect}.device().h; };
    for (int steps = 1; steps <= kMostSteps && step.x != 0; ++steps)
        if (dot(step.x * steps) != dot(0)) return {step.x * steps, step.y};
    return step;
}

// A double click slips easily, and leaves no speck.
bool is_speck(const LOGSHAPE& made, EHPOINT press) {
    const SMARTSHAPE& shape = made.shape();
    if (shape.is_on_entries() && shape.start.point != shape.end.point) return false;
    const EPOINT end = made.points.ends[made.tracked()].point,
                 start = StaffPoint::FromDevice(press, made.aspect).at;
    return std::hypot((end.x - start.x).value, (end.y - start.y).value) < kStaffSpace.value;
}

}  // namespace

void EditLogShape(const ShapeHandle& handle, const TM_MOUSECLICK_DATA& press) {
    const std::optional<LOGSHAPE> before = handle.load();
    if (!before) return;
    ShapePartMove move(*before, {.sideways = press.shift, .mirrored = press.option});
    const bool level = before->TrackingBreak() && before->shape().has(kHorizontalShape);
    SSTRACKMOUSE drag({.constraint = handle.part == kContourPart ? kNeverConstrain : kConstrainByShift,
                       .free_of_axes = before->DisableAutoConstrain(),
                       .with_region = press.option,
                       .crosshairs = handle.part == kWholePart},
                      [&](EHPOINT dots) {
                          if (level) dots.v = 0;
                          return LoggedSegments{move.by(DotsOnShapeStaff(dots, *before))};
                      });
    if (!drag.follow(press.point)) return;
    drag.store(before->shape().IsLyricBasedSmartShape() ? kUndoEditExtensionShape : kUndoEditShape);
    LogOnShape(drag.segments.front());
}

void DragSelectedShapes(EHPOINT start) {
    const SegmentsMove move(load_selected_segments());
    SSTRACKMOUSE drag({}, [&](EHPOINT dots) {
        return move.by([=](const LOGSHAPE& log) { return DotsOnShapeStaff(dots, log); });
    });
    if (drag.follow(start)) drag.store(kUndoMoveShapes);
}

bool EditNewShape(const LOGSHAPE& made, const TM_MOUSECLICK_DATA& press, bool complete) {
    constexpr double kJitter = 2;  // dots, of a double click
    TerminatorMove move(made, StaffPoint::FromDevice(press.point, made.aspect).at);
    SSTRACKMOUSE drag(
        {.free_of_axes = made.DisableAutoConstrain(), .with_region = press.option, .dead_zone = kJitter},
        [&](EHPOINT dots) { return LoggedSegments{move.by(DotsOnShapeStaff(dots, made))}; });
    if (!drag.follow(press.point) || is_speck(drag.segments.front(), press.point)) drag.segments = {made};
    LOGSHAPE& log = drag.segments.front();
    if (log.shape() == made.shape() && !complete && !log.AutoEntryAttach())
        return BuildSmartShapeSel(), false;
    drag.store(kUndoAddShape);
    LogOnShape(log);
    return true;
}

void NudgeSelectedShapes(int32_t arrow, bool shift, bool option) {
    const LoggedSegments before = load_selected_segments();
    if (before.empty()) return;
    if (!IsShapeLogged()) {
        const auto step = [=](const LOGSHAPE& log) { return nudge_on_staff(arrow, log); };
        store_segments(SegmentsMove(before).by(step), kUndoNudgeShape);
        return show_stored_shapes();
    }
    const LOGSHAPE& log = before.front();
    const EPOINT step = nudge_on_staff(arrow, log);
    const bool an_end = log.TrackingTerminator() || log.TrackingBreak();
    const LOGSHAPE after = ShapePartMove(log, {.sideways = shift, .mirrored = option})
                               .by(an_end ? visible_nudge(step, log) : step);
    store_segments({after},
                   log.shape().IsLyricBasedSmartShape() ? kUndoNudgeExtensionShape : kUndoNudgeShape);
    show_stored_shapes();
    LogOnShape(after);
}

bool SegmentDragHelper::EndDrag(EHPOINT start, EHPOINT end, bool moved) {
    const std::optional<LOGSHAPE> before = moved ? handle_.load() : std::nullopt;
    if (!before) return true;
    const EPOINT way = DotsOnShapeStaff({end.v - start.v, end.h - start.h}, *before);
    store_segments({ShapePartMove(*before, {}).by(way)}, kUndoEditShape);
    return true;
}
