#pragma once

#include "engine/reports/drawn_system.h"
#include "engine/score/marks/smart_shape.h"

// How much of a smart shape a system shows.
enum SMARTSEG_TYPE : int32_t {
    kNoSegment = 0,
    kWholeShape = 1,
    kFirstSegment = 2,
    kLastSegment = 3,
    kMiddleSegment = 4,
};

enum ShapeSide { kShapeStart = 0, kShapeEnd = 1 };
inline constexpr ShapeSide kShapeSides[] = {kShapeStart, kShapeEnd};

// Whether that end of the shape lies in such a segment; else the segment ends at the system's edge.
constexpr bool HasShapeSide(SMARTSEG_TYPE type, ShapeSide side) {
    return type == kWholeShape || type == (side == kShapeStart ? kFirstSegment : kLastSegment);
}

// The piece of a smart shape on one system of the current page: all that the document says of it. Tools
// change `shape` and `centreRecord` to see what would become of it.
struct ShapeSegment {
    SMARTSHAPE shape;
    SSYSDISPINFO system;
    uint16_t centre = 0;
    CENTERSHAPE centreRecord;  // of a middle segment
    SMARTSEG_TYPE type = kNoSegment;
    STAFFSPEC staves[2];  // in force at the shape's two ends

    ShapeSegment(const SMARTSHAPE& shape, const SSYSDISPINFO& system, uint16_t centre = 0);

    bool has(ShapeSide side) const { return HasShapeSide(type, side); }
    const SSTERMSEG& term(ShapeSide side) const { return side == kShapeStart ? shape.start : shape.end; }
    SS_ENTRY_ENDPT entry(ShapeSide side) const {
        return side == kShapeStart ? shape.GetEntryStartPt() : shape.GetEntryEndPt();
    }
    int16_t staff() const { return term(type == kLastSegment ? kShapeEnd : kShapeStart).point.staff; }

    // What was done by hand to this segment: at the system's edge on a side, and to its curve.
    const SSENDPTADJ& break_adjustment(ShapeSide side) const;
    const SSCTLPTADJ& control_adjustment() const;
};

// Whether a hairpin or trill only leads up to the first note of a measure. It ends with the system before.
bool EndsBeforeMeasure(const SMARTSHAPE& shape, int16_t measure);

SMARTSEG_TYPE GetSmartSegType(const SMARTSHAPE& shape, const SSYSDISPINFO& system);
