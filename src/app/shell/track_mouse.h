#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"

// Whether a drag keeps to the axis that it begins along.
enum TConstrainCode : int32_t {
    kNeverConstrain = 0,
    kAlwaysConstrain = 1,
    kConstrainByShift = 2,  // while Shift is held; with gAutoConstrain while it isn't
};

// One distance in three units; those of the document at the scaling that was current when the drag began.
struct DragDistance {
    EHPOINT dots;    // downwards
    EPOINT ovpu;     // upwards
    OFIXPOINT fine;  // upwards
};

struct DragState {
    EHPOINT start, last, current;  // `last`: of the latest step that was accepted
    DragDistance total;            // from the start
    DragDistance step;             // from `last`; accepted steps add up to the total, without drift
    int32_t count = 0;             // steps offered before this one
    bool moved = false;            // one was accepted
};

// Follows the mouse from a press until its release. Derive from it, or give TrackMouse below a function.
class TmxTrackMouse {
public:
    virtual ~TmxTrackMouse() = default;

    // Call it while the press is handled. Answers whether a step was accepted.
    bool TrackMouse(EHPOINT start, TConstrainCode constraint = kNeverConstrain, bool hide_cursor = false);
    const DragState& drag() const { return drag_; }

    // The mouse counts as staying inside.
    std::optional<EHRECT> limit;

protected:
    // False refuses: nothing else is called.
    virtual bool StartDrag() { return true; }
    // The mouse has moved; true accepts the step.
    virtual bool TrackCallBack() { return false; }
    virtual bool EndDrag() { return true; }

private:
    DragState drag_;
};

bool TrackMouse(EHPOINT start, TConstrainCode constraint, const std::function<bool(const DragState&)>& step);
