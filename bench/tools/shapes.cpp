// Shaping slurs where each measure of 30 staves by 500 has one.
#include <algorithm>
#include <chrono>
#include <cmath>
#include <stdexcept>

#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/start_up.h"
#include "app/shell/music_view.h"
#include "app/tools/selection_table.h"
#include "app/tools/shapes/shape_handles.h"
#include "engine/reports/asks.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page_space.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/store/undo/edits.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "support/bench.h"
#include "support/open_score.h"

namespace {

constexpr int16_t kSlurredStaves = 30, kSlurredMeasures = 500;
constexpr int kShapeSteps = 20;
constexpr double kShapeFrame = 16;  // milliseconds

double shape_clock() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

double until_painted(MusicView& view, const std::function<void()>& act) {
    const double start = shape_clock();
    act(), platform::run_waiting(), view.paint_now();
    return shape_clock() - start;
}

void slur_all_measures() {
    const StUndoOff off;
    uint16_t number = 0;
    for (int16_t measure = 1; measure <= kSlurredMeasures; ++measure)
        for (int16_t staff = 1; staff <= kSlurredStaves; ++staff) {
            int32_t first, last;
            if (!GetFramesEntryBounds(staff, measure, 0, first, last)) continue;
            SMARTSHAPE slur(kSlurShape, 0);
            slur.flags |= kShapeOnEntries;
            slur.SetEntryStartPt({staff, measure, first}), slur.SetEntryEndPt({staff, measure, last});
            CreateSmartShape(slur, ++number);
        }
    NewUpdateMusicView(kUpdateNow);
}

struct ShapeDragTimes {
    double worst_step = 0, release = 0;
};

// The drag holds the event loop, so a timer moves the mouse each time the step before is painted.
ShapeDragTimes drag_shape_handle(MusicView& view, platform::Point from) {
    ShapeDragTimes times;
    int step = 0;
    double since = 0;
    platform::Timer mouse([&] {
        view.paint_now();
        if (step > 0) times.worst_step = std::max(times.worst_step, shape_clock() - since);
        const platform::Point to{from.x + step / 2, from.y - step - 1};
        ++step <= kShapeSteps ? platform::robot::move(view, to) : platform::robot::release(view, to);
        if (step <= kShapeSteps) mouse.once(0);
        since = shape_clock();
    });
    const uint32_t changes = GetChangeCount();
    platform::robot::press(view, from);
    mouse.once(0);
    platform::run_waiting(), view.paint_now();
    times.release = shape_clock() - since;
    if (GetChangeCount() == changes) throw std::logic_error("The drag has moved nothing.");
    return times;
}

// Of such handles the one nearest to the middle of the view.
platform::Point place_of_shape_part(SSTRACKPART part) {
    const EHRECT view = GetMusicRect();
    const auto away = [&](const SELECTIONS& record) {
        const EHPOINT at = record.GetDevicePoint();
        return std::pair(ShapeHandleOf(record).part != part,
                         std::hypot(double(at.h - view.right / 2), double(at.v - view.bottom / 2)));
    };
    const auto nearest = std::ranges::min_element(SelectTable().all(), {}, away);
    if (nearest == SelectTable().all().end() || away(*nearest).first)
        throw std::logic_error("No such handle.");
    return ToViewPoint(nearest->GetDevicePoint());
}

void time_shapes_in(TMXVIEW kind, const std::string& name) {
    MusicView& view = *GetCurrentMusicView();
    const auto report = [&](const char* what, double time, double budget = kShapeFrame) {
        bench::report("shapes, " + name + ": " + what, time, budget);
    };
    SetCurrentTool(TTID_Selection);
    until_painted(view, [=] { SetTmxView(kind); });
    report("opening the tool", until_painted(view, [] { SetCurrentTool(SmartSolidSlurTool); }),
           2 * kShapeFrame);

    until_painted(view, [&] { platform::robot::click(view, place_of_shape_part(kWholePart)); });
    const ShapeDragTimes end = drag_shape_handle(view, place_of_shape_part(kEndPart));
    report("dragging an end, worst step", end.worst_step);
    report("its release", end.release);
    report("dragging a control point, worst step",
           drag_shape_handle(view, place_of_shape_part(kFirstControlPart)).worst_step);
    double nudge = 0;
    for (int i = 0; i < kShapeSteps; ++i)
        nudge = std::max(nudge, until_painted(view, [] { platform::robot::press_key(platform::kUpKey); }));
    report("a nudge, worst", nudge);

    until_painted(view, [] { CurrentTool().DoSelectAll(); });
    report("dragging all of the page, worst step",
           drag_shape_handle(view, place_of_shape_part(kWholePart)).worst_step);

    const EBOUNDRECT head = GetIMTReport(find_imt(2, 1, nullptr))->entries[0].bounds;
    const platform::Point note = ToViewPoint(page_to_device({to_ovpu(head.left), to_ovpu(head.bottom)}));
    const uint16_t next = SMARTSHAPE::NewSmartShapeNum();
    report("making a slur", until_painted(view, [&] { platform::robot::click(view, note, 0, 2); }),
           2 * kShapeFrame);
    if (!SMARTSHAPE::Exist(next)) throw std::logic_error("No slur was made.");
}

BENCHES {
    InitApp();
    bench::open_orchestral_score(kSlurredMeasures);
    slur_all_measures();
    time_shapes_in(kPageView, "page view");
    time_shapes_in(kScrollingView, "scroll view");
    Document::CloseAll();
    ExitApp();
}

}  // namespace
