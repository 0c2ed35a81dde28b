#pragma once

#include <cstdint>
#include <vector>

#include "engine/graphics/paths/shape_path.h"

// The objects of a drawn shape, as a person edits them: the outermost objects and groups of its path. Which
// of them and of their points are selected, and how each is edited, is kept in the flags of the path itself.

struct PathObjectSpan {
    int32_t start, end;  // the instructions that begin and close it
};
// In the order of drawing. One that is never closed reaches to the path's end.
std::vector<PathObjectSpan> ObjectsOf(const EGraphicsPath& path);

enum class PathObjectKind : uint8_t {
    none,
    line,
    polyline,
    polygon,
    curve,
    slur,
    ellipse,
    rectangle,
    bracket,
    text,
    group,
    tie,
    graphic,
};
// Of the object around an instruction.
PathObjectKind GetObjectType(const EGraphicsPath& path, int32_t index);

// An object is edited by its frame, by its points, or as a curve by its ends and its height.
inline constexpr uint16_t kPathModes = kPathFrameMode | kPathCurveMode | kPathPointMode;
// The mode that follows the one of this object, among those that its kind allows.
uint16_t GetNextEditMode(const EGraphicsPath& path, int32_t start);

inline bool IsSelected(const EGraphicsPath& path, int32_t index) {
    return path.instructions[index].flags & kPathSelected;
}
inline constexpr bool IsPointSelected(uint16_t flags, int point) {
    return flags & kPathSelected && flags & kPathFirstPoint << point;
}

// Selects the object around an instruction, in this mode if its kind allows that, and with an index that
// isn't the object's start a point of that instruction too; or deselects both. A negative index stands for
// all objects. Answers the object's start, or -1.
int32_t SelectPathObject(EGraphicsPath& path, int32_t index, int point, bool select, uint16_t mode);

// The font that holds just before an instruction.
ORVENAFONT GetLastFont(const EGraphicsPath& path, int32_t index, const ORVENAFONT& first);

// ---- hits, where the path was last drawn; -1: none

// With its edges.
bool TestBoundRect(const EGraphicsPath& path, int32_t start, EPOINT point);
// The first character of the first text there.
int32_t HitTestTextObjects(const EGraphicsPath& path, EPOINT point);
int32_t TestSelectedObjects(const EGraphicsPath& path, EPOINT point);
