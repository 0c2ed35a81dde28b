#pragma once

#include <functional>
#include <vector>

#include "app/tools/shapes/log_shape.h"

// One drag or nudge. Each answers what the shapes are like after the whole distance from its beginning, so
// nothing drifts, and no distance leaves them as they were.

// Of an end of a shape: it changes its time or its note, its system, and may pass the other end.
class TerminatorMove {
public:
    // `origin`: where the end is taken.
    TerminatorMove(const LOGSHAPE& before, EPOINT origin);
    // Where the shape couldn't be drawn, it stays as after the step before.
    const LOGSHAPE& by(EPOINT distance);

private:
    bool follow_on_entries(LOGSHAPE& log, const StaffPoint& place);
    bool follow_on_measures(LOGSHAPE& log, const StaffPoint& place);
    bool follow_on_lyrics(LOGSHAPE& log, EPOINT place) const;
    void hold_break(LOGSHAPE& log, OVPU risen) const;

    const LOGSHAPE before_;
    LOGSHAPE frozen_, latest_;
    const EPOINT origin_;
    SS_ENTRY_ENDPT entry_;  // that it met last
    int16_t system_;
};

// Of whatever the tracked part of a logged shape is.
class ShapePartMove {
public:
    ShapePartMove(const LOGSHAPE& before, ControlMove how);
    LOGSHAPE by(EPOINT distance);

private:
    const LOGSHAPE before_;
    const ControlMove how_;
    std::optional<TerminatorMove> terminator_;
};

// Of whole segments. Those of one shape come to share its record.
class SegmentsMove {
public:
    explicit SegmentsMove(std::vector<LOGSHAPE> segments);
    // `distance` answers for each of them, since staves differ in size.
    std::vector<LOGSHAPE> by(const std::function<EPOINT(const LOGSHAPE&)>& distance) const;

private:
    std::vector<LOGSHAPE> before_, frozen_;
};

// A way of the mouse in the units of the shape's staff, upwards.
EPOINT DotsOnShapeStaff(EHPOINT dots, const LOGSHAPE& log);
