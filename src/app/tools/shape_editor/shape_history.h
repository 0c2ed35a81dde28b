#pragma once

#include <cstdint>
#include <vector>

#include "app/tools/shape_editor/shape_tools.h"
#include "engine/graphics/paths/shape_path.h"

// A shape while it is edited, and what its tools remember between two clicks.
struct SHPATHINFO {
    EGraphicsPath path;
    int32_t insertion = -1;         // of what was drawn last, or where characters are typed; -1: nowhere
    ShapeTool tool = kShapeNoTool;  // by which that was
    bool starts_figure = true;      // else the next click of a polyline or polygon goes on with it
    EPOINT last;                    // the end of that figure
};

// Whether both draw the same: how they are selected and where they lie doesn't matter.
bool ComparePaths(const EGraphicsPath& a, const EGraphicsPath& b);

// What the shape was like before and after each edit. What was undone can be redone until the next one.
class SHUNDO {
public:
    // Keeps nothing when the path is as it was.
    void Record(const SHPATHINFO& before, const SHPATHINFO& after);

    bool UndoIsAvailable() const { return current_ > 0; }
    bool RedoIsAvailable() const { return current_ + 1 < states_.size(); }
    const SHPATHINFO& Undo() { return states_[--current_]; }
    const SHPATHINFO& Redo() { return states_[++current_]; }

private:
    std::vector<SHPATHINFO> states_;
    size_t current_ = 0;
};
