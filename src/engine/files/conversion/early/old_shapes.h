#pragma once

#include <cstddef>
#include <cstdint>
#include <set>

struct ShapeExprDefPreR9;

// A shape of the second release: a rectangle, unless it has lists of instructions and data.
struct OLDSHAPEDEF {
    uint16_t instructions = 0, data = 0;
    int16_t top = 0, left = 0, bottom = 0, right = 0;
};
static_assert(sizeof(OLDSHAPEDEF) == 12);
inline constexpr int16_t kOldShapeDataTag = 264, kOldShapeInstructionsTag = 265;

// Gives a shape without instructions those that draw its rectangle.
void ConvertSHAPEDEFBoundBox(OLDSHAPEDEF& shape);

// What a conversion of many expressions has done. In a library each expression begins anew.
struct ShapeCopies {
    std::set<uint16_t> changed;     // lists of instructions
    size_t records_left = 1 << 21;  // that may be copied: lists that many shapes share could fill the memory
    bool reversed = false;  // the file has the other byte order, in which the expressions' own data still are
};
// An expression had data of its own for its shape, and switches that changed the drawing: it gets a shape of
// its own.
void ConvertShapeExprDefRecord_Tmx30a1(ShapeExprDefPreR9 expression, int16_t number, ShapeCopies& copies);
