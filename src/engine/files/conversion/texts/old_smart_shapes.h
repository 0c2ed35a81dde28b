#pragma once

#include <cstdint>

// A smart shape of release 3.0 was a handful of records under its number. The expressions of the measures
// that it touches held markers of it, whose expression was the shape's number.

enum OldShapeTag : int16_t {
    kOldShapeControlsTag = 268,
    kOldShapeCentreTag = 269,
    kOldShapeStartTag = 270,
    kOldShapeOffsetsTag = 272,
    kOldShapeEndTag = 273,  // says what the shape is, too
};
inline constexpr int16_t kOldShapeTags[] = {kOldShapeControlsTag, kOldShapeCentreTag, kOldShapeStartTag,
                                            kOldShapeOffsetsTag, kOldShapeEndTag};
// Details of a shape and one of its centres.
inline constexpr int16_t kOldCentreOffsetsTag = 1082, kOldCentreControlsTag = 1083;

struct OldShapeEnd {
    int16_t measure = 0;
    int16_t kind = 0;  // a PRESET_SMART_SHAPE
    int16_t reserved[2] = {};
    int16_t height = 0;  // of the control points
    uint16_t flags = 0;  // a few of SmartShapeFlag
};
static_assert(sizeof(OldShapeEnd) == 12);
