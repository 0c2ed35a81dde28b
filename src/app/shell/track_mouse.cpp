#include "app/shell/track_mouse.h"

#include <algorithm>
#include <cstdlib>

#include "app/shell/life/program_options.h"
#include "app/shell/tool_messages.h"
#include "engine/graphics/contexts/gstate.h"
#include "platform/event_loop.h"
#include "platform/windows/cursors.h"

namespace {

bool Constrains(TConstrainCode constraint, bool shift) {
    if (constraint == kNeverConstrain || constraint == kAlwaysConstrain)
        return constraint == kAlwaysConstrain;
    return shift != gAutoConstrain;
}

// Chooses an axis once the mouse is clear of where the constraint began, and keeps it.
class AxisLock {
public:
    explicit AxisLock(EHPOINT anchor) : anchor_(anchor) {}

    EHPOINT Hold(EHPOINT mouse) {
        constexpr int kUndecidedWithin = 2;  // dots
        const int across = std::abs((mouse.h - anchor_.h).value),
                  down = std::abs((mouse.v - anchor_.v).value);
        if (!upright_ && std::max(across, down) > kUndecidedWithin) upright_ = down > across;
        if (!upright_) return anchor_;
        return *upright_ ? EHPOINT{mouse.v, anchor_.h} : EHPOINT{anchor_.v, mouse.h};
    }

private:
    EHPOINT anchor_;
    std::optional<bool> upright_;
};

DragDistance Distance(EHPOINT from, EHPOINT to, DPOINT ovpu_per_dot) {
    const EHPOINT dots{to.v - from.v, to.h - from.h};
    const DPOINT exact{dots.h.value * ovpu_per_dot.x, -dots.v.value * ovpu_per_dot.y};
    return {dots, {OVPU(exact.x), OVPU(exact.y)}, ToOFIXPOINT(exact)};
}

DragDistance operator-(const DragDistance& a, const DragDistance& b) {
    return {{a.dots.v - b.dots.v, a.dots.h - b.dots.h},
            {a.ovpu.x - b.ovpu.x, a.ovpu.y - b.ovpu.y},
            {a.fine.x - b.fine.x, a.fine.y - b.fine.y}};
}

EHPOINT Within(EHPOINT place, const EHRECT& r) {
    return {std::max(r.top, std::min(place.v, r.bottom)), std::max(r.left, std::min(place.h, r.right))};
}

}  // namespace

bool TmxTrackMouse::TrackMouse(EHPOINT start, TConstrainCode constraint, bool hide_cursor) {
    drag_ = {start, start, start, {}, {}};
    if (!StartDrag()) return false;
    const DPOINT scale{GState::CurGState.HDOUBLEtoEDOUBLE_X(1), GState::CurGState.HDOUBLEtoEDOUBLE_Y(1)};
    std::optional<AxisLock> lock;
    std::optional<platform::HiddenCursor> hidden;

    platform::track_mouse([&](const platform::Event& event) {
        EHPOINT mouse = ToEHPOINT(event.point);
        if (limit) mouse = Within(mouse, *limit);
        if (!Constrains(constraint, event.shift()))
            lock.reset();
        else
            mouse = (lock ? *lock : lock.emplace(drag_.current)).Hold(mouse);
        if (mouse == drag_.current) return;

        if (hide_cursor && !hidden) hidden.emplace();
        drag_.current = mouse;
        drag_.total = Distance(start, mouse, scale);
        drag_.step = drag_.total - Distance(start, drag_.last, scale);
        if (TrackCallBack()) drag_.last = mouse, drag_.moved = true;
        ++drag_.count;
    });
    hidden.reset();
    EndDrag();
    return drag_.moved;
}

bool TrackMouse(EHPOINT start, TConstrainCode constraint, const std::function<bool(const DragState&)>& step) {
    struct Tracker : TmxTrackMouse {
        explicit Tracker(decltype(step) step) : step(step) {}
        bool TrackCallBack() override { return step(drag()); }
        const std::function<bool(const DragState&)>& step;
    };
    return Tracker(step).TrackMouse(start, constraint);
}
