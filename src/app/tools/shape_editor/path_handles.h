#pragma once

#include "app/tools/selection_table.h"
#include "engine/graphics/paths/shape_path.h"

// The handles of a shape's selected objects, in a selection table. The path is as it was last drawn, at the
// scaling in force.

// SELECTIONS::tag; cmper1 is the instruction, inci which of its points, or of the frame's places.
enum PathHandleKind : int16_t {
    kFrameHandle = 1,  // 0 to 7, clockwise from the lower left corner
    kPointHandle = 2,
    kDistanceHandle = 3,
};
// On which side of the frame's middle each one stands.
inline constexpr struct {
    int right, up;
} kFrameSides[] = {{-1, -1}, {-1, 0}, {-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}};
inline constexpr int16_t kEndOfCurve = 2, kMiddleOfCurve = 3;  // the middle moves both control points

// SELECTIONS::aux: where the handle was put, and how the object around it is drawn.
struct SHAPEPOINTSTUFF {
    int32_t object = 0;  // its start
    EPOINT at = {};
    double x_scale = 1, y_scale = 1;
    EROTATION rotation = {};
};
const SHAPEPOINTSTUFF& PointStuffOf(const SELECTIONS& handle);

inline constexpr bool IsPathCurve(uint16_t code) {
    return code == kPathCurve || code == kPathSlur || code == kPathTie;
}
// What an object covers. The frame of a mirrored one has its left side on the right.
ERECT FrameOfObject(const EGraphicsPath& path, int32_t object);

// Which way a handle may move.
enum AXIS : int32_t { kAxisFree, kAxisVertical, kAxisHorizontal, kAxisDiagonal, kAxisAntiDiagonal };

// Measures the path anew and fills the table.
void BuildShapeSelectionHandles(EGraphicsPath& path, SELTABLE& table);

// The way that a drag of this distance takes when it is to be straight; free until that can be told.
AXIS AxisOf(EPOINT distance);
// What the axis leaves of a distance.
EPOINT AlongAxis(AXIS axis, EPOINT distance);
// Moves what a handle of a point or a distance stands for. The handle stays as it was built, so that a drag
// can begin anew from the first path with each step.
void MovePointHandle(EGraphicsPath& path, const SELECTIONS& handle, AXIS axis, EPOINT distance);
// Objects that show frames, and selected points.
void MoveSelections(EGraphicsPath& path, SELTABLE& table, EPOINT distance);
