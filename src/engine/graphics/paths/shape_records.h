#pragma once

#include <cstdint>

#include "engine/records/rectangles.h"

// The definition of a stored shape. Its numbers count from 1.
struct SHAPEDEF {
    uint16_t instructions = 0;  // their list; 0: none
    uint16_t data = 0;          // the list of their values; 0: none
    int16_t shape_type = 0;
    int16_t carried[3] = {};
    bool operator==(const SHAPEDEF&) const = default;

    bool LoadShapeDef(int16_t shape);
    bool SaveShapeDef(int16_t shape) const;

    static bool Exist(int16_t shape);
    // To the next shape that exists; from 0 to the first. False at the end.
    static bool Sweep(int16_t& shape);
    // The first free number; 0 when there is none.
    static int16_t GetNewShapeID();

    // To this number, or to a new one if it is 0, with lists of its own. Answers the number, or 0.
    static int16_t DuplicateShape(int16_t from, int16_t to);
    // Whatever uses one of them shows the same as before.
    static void SwapShapes(int16_t a, int16_t b);
    // With its lists.
    static void DeleteDeep(int16_t shape);
};
static_assert(sizeof(SHAPEDEF) == 12);

// Draws or only measures a stored shape at these percentages of the current scaling. Answers what it covers,
// at that scaling; all zero if there is no such shape. A definition is taken in place of the stored one.
ERECT drawshape(OVPU x, OVPU y, int16_t shape, const SHAPEDEF* definition, bool draw,
                int32_t horizontal_percent = 100, int32_t vertical_percent = 100);
