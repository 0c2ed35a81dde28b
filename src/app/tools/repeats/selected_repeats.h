#pragma once

#include <optional>
#include <vector>

#include "app/shell/item_messages.h"
#include "app/tools/repeats/repeat_handles.h"
#include "engine/store/undo/edits.h"

// What is done to the repeats whose handles are selected. Each is one undoable step, and has its result
// shown.

void DeleteSelectedRepeats();
// Also on single staves.
void ResetSelectedBrackets();
void SetSelectedRepeatsIndividual(bool on);

// Moves the parts that are selected when it is made. The records change with each step, so that the page
// shows a bracket as it bends.
class RepeatDragHelper : public TmxDragHelper {
public:
    RepeatDragHelper();

    bool StartDrag(EHPOINT) override;
    // From the start.
    void Ralter_select(EHPOINT dots);
    bool EndDrag(EHPOINT start, EHPOINT end, bool moved) override;

private:
    struct Moved {
        RepeatSelection repeat;
        bool sideways;  // an ending's two right handles share one horizontal offset
        EPOINT so_far = {};
    };
    std::vector<Moved> moved_;
    std::optional<Edit> edit_;
};
