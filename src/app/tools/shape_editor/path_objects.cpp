#include "app/tools/shape_editor/path_objects.h"

#include <algorithm>

#include "engine/graphics/contexts/bounds.h"

namespace {

constexpr uint16_t kPointBits = 0x0F * kPathFirstPoint;
constexpr uint16_t kSelectionBits = kPathSelected | kPathModes | kPointBits;

uint16_t modes_of(PathObjectKind kind) {
    switch (kind) {
        case PathObjectKind::ellipse:
        case PathObjectKind::rectangle:
        case PathObjectKind::text:
        case PathObjectKind::group:
        case PathObjectKind::graphic:
            return kPathFrameMode;
        case PathObjectKind::curve:
        case PathObjectKind::slur:
        case PathObjectKind::tie:
            return kPathCurveMode | kPathPointMode;
        case PathObjectKind::line:
            return kPathPointMode;
        default:
            return kPathFrameMode | kPathPointMode;
    }
}

// What a drawing instruction makes of its object; none for others. Lines need counting.
PathObjectKind kind_drawn_by(uint16_t code) {
    switch (code) {
        case kPathEllipse:
            return PathObjectKind::ellipse;
        case kPathRectangle:
            return PathObjectKind::rectangle;
        case kPathSlur:
            return PathObjectKind::slur;
        case kPathTie:
            return PathObjectKind::tie;
        case kPathGraphic:
            return PathObjectKind::graphic;
        case kPathCurve:
            return PathObjectKind::curve;
        case kPathCharacter:
        case kPathRepeat:
            return PathObjectKind::text;
        case kPathBracket:
            return PathObjectKind::bracket;
        default:
            return PathObjectKind::none;
    }
}

PathObjectKind kind_of(const EGraphicsPath& path, PathObjectSpan object) {
    // A group is one whatever it holds, unless that begins with a bracket.
    const bool is_group = path.instructions[object.start].code == kPathGroup;
    PathObjectKind kind = is_group ? PathObjectKind::group : PathObjectKind::none;
    for (int32_t i = object.start + 1; i <= object.end; ++i) {
        const uint16_t code = path.instructions[i].code;
        const PathObjectKind drawn = kind_drawn_by(code);
        if (drawn == PathObjectKind::bracket) return drawn;
        if (is_group && (drawn != PathObjectKind::none || code == kPathLine || code == kPathGroup)) break;
        if (drawn != PathObjectKind::none) return drawn;
        if (code == kPathLine) {
            const bool first = kind == PathObjectKind::none;
            kind = first ? PathObjectKind::line : PathObjectKind::polyline;
        }
        if (code == kPathCloseFigure) {
            const bool has_lines = kind == PathObjectKind::line || kind == PathObjectKind::polyline;
            return has_lines ? PathObjectKind::polygon : kind;
        }
    }
    return kind;
}

void select_object(EGraphicsPath& path, PathObjectSpan object, bool select, uint16_t mode) {
    for (int32_t i = object.start + 1; i <= object.end; ++i)
        if (StartsPathLevel(path.instructions[i].code)) path.instructions[i].flags &= ~kSelectionBits;
    uint16_t& flags = path.instructions[object.start].flags;
    flags &= ~kSelectionBits;
    if (!select) return;
    const uint16_t allowed = modes_of(kind_of(path, object));
    const uint16_t first = allowed & ~(allowed - 1);
    flags |= kPathSelected | (mode & allowed ? mode & allowed : first);
}

}  // namespace

std::vector<PathObjectSpan> ObjectsOf(const EGraphicsPath& path) {
    std::vector<PathObjectSpan> objects;
    const int32_t n = path.CountShapeInstructions();
    for (int32_t i = 0, depth = 0; i < n; ++i) {
        const uint16_t code = path.instructions[i].code;
        if (StartsPathLevel(code) && depth++ == 0) objects.push_back({i, n - 1});
        if (EndsPathLevel(code) && depth > 0 && --depth == 0) objects.back().end = i;
    }
    return objects;
}

PathObjectKind GetObjectType(const EGraphicsPath& path, int32_t index) {
    for (const PathObjectSpan& object : ObjectsOf(path))
        if (index >= object.start && index <= object.end) return kind_of(path, object);
    return PathObjectKind::none;
}

uint16_t GetNextEditMode(const EGraphicsPath& path, int32_t start) {
    const PATHINST* inst = path.GetPathInst(start);
    if (!inst) return 0;
    const uint16_t allowed = modes_of(GetObjectType(path, start));
    uint16_t mode = inst->flags & kPathModes;
    do {
        mode = mode == kPathFrameMode   ? kPathCurveMode
               : mode == kPathCurveMode ? kPathPointMode
                                        : kPathFrameMode;
    } while (!(mode & allowed));
    return mode;
}

int32_t SelectPathObject(EGraphicsPath& path, int32_t index, int point, bool select, uint16_t mode) {
    if (index < 0 && !select) {
        for (PATHINST& inst : path.instructions) inst.flags &= ~kSelectionBits;
        return -1;
    }
    for (const PathObjectSpan& object : ObjectsOf(path)) {
        const bool is_around = index >= object.start && index <= object.end;
        if (index >= 0 && !is_around) continue;
        select_object(path, object, select, mode);
        if (index < 0) continue;
        uint16_t& flags = path.instructions[index].flags;
        if (index != object.start && select) flags |= kPathSelected | kPathFirstPoint << point;
        if (index != object.start && !select) flags &= ~(kPathSelected | kPointBits);
        return object.start;
    }
    return -1;
}

ORVENAFONT GetLastFont(const EGraphicsPath& path, int32_t index, const ORVENAFONT& first) {
    for (int32_t i = std::min(index, path.CountShapeInstructions()) - 1; i >= 0; --i) {
        if (path.instructions[i].code != kPathFont) continue;
        const PATHDATA* v = path.GetPathData(i);
        return {int16_t(v[0].whole), int16_t(v[1].whole), uint16_t(v[2].whole)};
    }
    return first;
}

bool TestBoundRect(const EGraphicsPath& path, int32_t start, EPOINT point) {
    const EBOUNDRECT bounds = path.Get_st_startGroupOrObject(start);
    if (IsEmpty(bounds)) return false;
    const ERECT r = GetRectOVPU(bounds);
    return point.x >= r.left && point.x <= r.right && point.y >= r.bottom && point.y <= r.top;
}

int32_t HitTestTextObjects(const EGraphicsPath& path, EPOINT point) {
    for (const PathObjectSpan& object : ObjectsOf(path)) {
        if (!TestBoundRect(path, object.start, point)) continue;
        for (int32_t i = object.start; i <= object.end; ++i)
            if (path.instructions[i].code == kPathCharacter) return i;
    }
    return -1;
}

int32_t TestSelectedObjects(const EGraphicsPath& path, EPOINT point) {
    for (const PathObjectSpan& object : ObjectsOf(path))
        if (IsSelected(path, object.start) && TestBoundRect(path, object.start, point)) return object.start;
    return -1;
}
