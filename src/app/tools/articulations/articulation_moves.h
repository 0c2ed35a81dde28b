#pragma once

#include <vector>

#include "app/shell/item_messages.h"
#include "app/tools/articulations/articulation_handles.h"
#include "engine/score/marks/articulations.h"

// Moves the articulations whose handles are selected when it is made. Needs an open edit.
class ArticulationMove {
public:
    ArticulationMove();
    // So far from where they were then.
    void AlterSelectedArticulations(EHPOINT dots) const;
    // Whether the end of a row or a column moves alone.
    bool stretches() const;

private:
    struct Moved {
        int32_t entry;
        int16_t index;
        ArticHandleKind kind;
        ArticSelectStuff drawn;
        ArticAssign before;
    };
    std::vector<Moved> moved_;
};

// Each is one undoable step.

// While the press on a handle is handled. `show_entries` highlights the notes that they belong to.
void DragArticulations(EHPOINT start, bool show_entries);
void ArticDoNudge(int32_t arrow);

// The selection tool moves the picture, and this stores where it ends.
class ArticulationDragHelper : public TmxDragHelper {
public:
    bool StartDrag(EHPOINT) override { return true; }
    bool EndDrag(EHPOINT start, EHPOINT end, bool moved) override;

private:
    const ArticulationMove move_;
};
