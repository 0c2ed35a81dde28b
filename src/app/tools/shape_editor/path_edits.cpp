#include "app/tools/shape_editor/path_edits.h"

#include <algorithm>
#include <vector>

#include "app/tools/shape_editor/path_objects.h"

namespace {

// Takes instructions over from another path, one by one.
class PathCopy {
public:
    explicit PathCopy(const EGraphicsPath& source) : source_(source), copy_(source) {
        copy_.instructions.DeleteItems(0, copy_.instructions.count());
        copy_.values.DeleteItems(0, copy_.values.count());
    }

    void take(int32_t index) {
        const int32_t at = copy_.AppendPathInst(source_.instructions[index]);
        fits_ = fits_ && at >= 0;
        if (at >= 0)
            std::copy_n(source_.GetPathData(index), source_.instructions[index].count, copy_.GetPathData(at));
    }
    PATHINST& last() { return copy_.instructions[copy_.instructions.count() - 1]; }

    bool fits() const { return fits_; }
    const EGraphicsPath& path() const { return copy_; }

private:
    const EGraphicsPath& source_;
    EGraphicsPath copy_;
    bool fits_ = true;
};

// `gone` has a mark for each instruction.
void delete_marked(EGraphicsPath& path, const std::vector<bool>& gone) {
    if (std::ranges::find(gone, true) == gone.end()) return;
    PathCopy kept(path);
    for (int32_t i = 0; i < path.instructions.count(); ++i)
        if (!gone[size_t(i)]) kept.take(i);
    path = kept.path();
}

bool draws(uint16_t code) {
    switch (code) {
        case kPathRectangle:
        case kPathCharacter:
        case kPathRepeat:
        case kPathCurve:
        case kPathEllipse:
        case kPathLine:
        case kPathSlur:
        case kPathTie:
        case kPathGraphic:
        case kPathTextBlock:
        case kPathBracket:
            return true;
        default:
            return false;
    }
}

}  // namespace

void DeleteSelectedObjects(EGraphicsPath& path) {
    std::vector<bool> gone(size_t(path.instructions.count()));
    for (const PathObjectSpan& object : ObjectsOf(path))
        if (IsSelected(path, object.start))
            std::fill(gone.begin() + object.start, gone.begin() + object.end + 1, true);
    delete_marked(path, gone);
}

bool DuplicateSelectedObjects(EGraphicsPath& path) {
    PathCopy all(path);
    int32_t next = 0;
    for (const PathObjectSpan& object : ObjectsOf(path)) {
        if (!IsSelected(path, object.start)) continue;
        for (; next <= object.end; ++next) {
            all.take(next);
            if (next == object.start && all.fits()) all.last().flags &= ~kPathSelected;
        }
        for (int32_t i = object.start; i <= object.end; ++i) all.take(i);
    }
    for (; next < path.instructions.count(); ++next) all.take(next);
    if (!all.fits()) return false;
    path = all.path();
    return true;
}

void MovePathObject(EGraphicsPath& path, int32_t start, EPOINT distance) {
    PATHDATA* v = path.GetPathData(start);
    v[kPathStartX] = rounded(v[kPathStartX].value() + double(distance.x));
    v[kPathStartY] = rounded(v[kPathStartY].value() + double(distance.y));
}

void MoveSelectedObjects(EGraphicsPath& path, EPOINT distance) {
    for (const PathObjectSpan& object : ObjectsOf(path))
        if (IsSelected(path, object.start)) MovePathObject(path, object.start, distance);
}

void DeleteEmptyPathObjects(EGraphicsPath& path) {
    struct Level {
        int32_t start;
        bool draws;
    };
    std::vector<Level> levels;
    std::vector<bool> gone(size_t(path.instructions.count()));
    for (int32_t i = 0, n = path.CountShapeInstructions(); i < n; ++i) {
        const uint16_t code = path.instructions[i].code;
        if (StartsPathLevel(code)) levels.push_back({i, false});
        if (levels.empty()) continue;
        if (draws(code)) levels.back().draws = true;
        if (!EndsPathLevel(code)) continue;
        const Level level = levels.back();
        levels.pop_back();
        if (!level.draws) std::fill(gone.begin() + level.start, gone.begin() + i + 1, true);
        if (level.draws && !levels.empty()) levels.back().draws = true;
    }
    delete_marked(path, gone);
}
