#pragma once

#include <optional>
#include <vector>

#include "engine/engraving/shapes/anchors.h"
#include "engine/engraving/shapes/segment.h"

// Where a segment lies.
struct SEGMENT_POINTS {
    struct End {
        EPOINT point;
        EPOINT_ANCHOR anchor;
        bool adjusted = false;  // by hand, on its entry
    };
    End ends[2];
    EPOINT controls[2];  // what they mean is the kind's affair
    bool controlsAdjusted = false;
};

// Places and draws one segment. Each family of kinds derives its own, in a file of its own that kinds.h
// names. What this class does by itself suits a straight line between two times.
class SSDRAWCONTEXT {
public:
    explicit SSDRAWCONTEXT(const ShapeSegment& segment);  // which has to outlive it
    virtual ~SSDRAWCONTEXT() = default;

    // Finds all of the following; false when the segment can't be shown.
    bool resolve();
    SMARTDIR direction;
    STAFF_ASPECT aspect;  // of its staff
    SEGMENT_POINTS points;

    // In the current colour, at the scaling of `aspect`. Pen and font are put back by the caller.
    virtual void draw() const {}
    virtual std::vector<EPOINT> handles() const;  // here: the middle, the end, the start

    // What an adjustment of this end has to be marked with, to apply.
    SS_CONTEXT SmartShapeAdjContext(ShapeSide side) const;
    // The same for the curve and for the edges of systems, and whether such an adjustment applies.
    SS_CONTEXT SmartShapeAdjContext() const { return {direction}; }
    bool SmartShapeValidContext(AdjustmentFlags made) const {
        return made.is_on() && suits(made.GetContext().direction);
    }

protected:
    // ---- the steps of resolve(), in their order

    // For shapes that don't hang on measures: finds `entries_`, and what else decides the looks.
    virtual bool look_at_music() { return false; }
    // An end of the shape that lies in this segment.
    virtual bool place_end(ShapeSide side);
    // A system's edge that wasn't moved by hand. The point lies on it at the height of the other end, or in a
    // middle segment on the top line.
    virtual bool place_at_break(ShapeSide side, const IMTRACKER& cell, EPOINT& point) const;
    virtual void place_controls() {}

    // ---- ends on entries

    bool find_entries();  // of both ends
    bool place_on_entry(ShapeSide side);
    virtual SSENTCNCTSTYLE connection(ShapeSide) const { return {}; }
    virtual std::optional<EPOINT> anchor_on_entry(ShapeSide side) const;

    // ---- for those who derive

    EPOINT start() const { return points.ends[kShapeStart].point; }
    EPOINT end() const { return points.ends[kShapeEnd].point; }
    EPOINT level_end() const;  // as high as the start, if the shape is horizontal
    // The segment's control points as they were set by hand, if they were; turned over with the shape.
    std::optional<SSCTLPTADJ> controls_by_hand() const;

    const ShapeSegment& segment_;
    const SMARTSHAPE& shape_;
    AnchorEntry entries_[2];

private:
    bool is_under_long_rest() const;
    bool place_on_measure(ShapeSide side);
    bool place_break(ShapeSide side);
    std::optional<ETOFFSET> offset_by_hand(ShapeSide side) const;
    bool suits(SMARTDIR made_for) const { return made_for == kShapeAutomatic || made_for == direction; }
    OVPU CalcYBreak(ShapeSide side) const;
};

inline EPOINT midpoint(EPOINT a, EPOINT b) { return {(a.x + b.x) / 2, (a.y + b.y) / 2}; }
