#include "app/tools/shape_editor/shape_history.h"

// The box in an object's start only tells where it was last drawn.
static bool is_measured(uint16_t code, int value) {
    return StartsPathLevel(code) && value >= kPathStartLeft && value <= kPathStartBottom;
}

bool ComparePaths(const EGraphicsPath& a, const EGraphicsPath& b) {
    const int32_t n = a.CountShapeInstructions();
    if (b.CountShapeInstructions() != n) return false;
    for (int32_t i = 0; i < n; ++i) {
        const PATHINST &one = a.instructions[i], &other = b.instructions[i];
        if (one.code != other.code || one.count != other.count) return false;
        for (int v = 0; v < one.count; ++v)
            if (!is_measured(one.code, v) && !(a.GetPathData(i)[v] == b.GetPathData(i)[v])) return false;
    }
    return true;
}

void SHUNDO::Record(const SHPATHINFO& before, const SHPATHINFO& after) {
    if (ComparePaths(before.path, after.path)) return;
    states_.resize(current_);
    states_.push_back(before);
    states_.push_back(after);
    ++current_;
}
