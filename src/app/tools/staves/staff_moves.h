#pragma once

#include <optional>
#include <vector>

#include "app/shell/item_messages.h"
#include "app/tools/staves/staff_handles.h"
#include "engine/score/staves/name_positions.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/store/undo/edits.h"

// Drags and nudges of what is selected with the staff tool. Each is one undoable step.

// A stored setting of the moment: staves stand in their lists as they stand on the page, also after a move.
inline bool g_bAutoSortStaves = false;

// While the press is handled.
void DragStaves(EHPOINT start);
void DragNamesAndBrackets(EHPOINT start);
// By one dot. Names and brackets stay when staves are selected too.
void NudgeStaffItems(int32_t arrow);
// Selected names and brackets stand where the document puts them. Whether one had moved.
bool ResetSelectedPlaces();

// Moves the names and brackets that are selected when it is made. The records change with each step, so that
// the page shows a bracket as it grows.
class StaffItemDragHelper : public TmxDragHelper {
public:
    explicit StaffItemDragHelper(int32_t undo_name);

    bool StartDrag(EHPOINT) override;
    void MoveTo(EHPOINT dots) const;  // from the start
    bool EndDrag(EHPOINT start, EHPOINT end, bool moved) override;

private:
    struct Name {
        StaffItem item;
        NAMEPOS before;
    };
    struct Group {
        StaffItem item;  // the first of its parts that is selected
        NEWGROUP before;
        bool full_name = false, short_name = false, top = false, bottom = false;
    };
    void add_group(const StaffItem& item);

    const int32_t undo_name_;
    std::vector<Name> names_;
    std::vector<Group> groups_;
    std::optional<Edit> edit_;
};
