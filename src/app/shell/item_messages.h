#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "app/shell/track_mouse.h"
#include "engine/reports/hit_list.h"

// What the selection tool tells the tool of the item that it has selected.

// What a tool keeps during one drag of its item. It goes when the drag is done.
class TmxDragHelper {
public:
    virtual ~TmxDragHelper() = default;
    virtual bool StartDrag(EHPOINT start) = 0;  // false refuses the drag
    virtual bool EndDrag(EHPOINT start, EHPOINT end, bool moved) = 0;
};

// The tool answers true to allow the drag.
struct TM_ITEM_DRAG_BEGIN_DATA {
    HitList_Item item;
    EHPOINT start;

    // Its answers: a helper, and ids in the display list of what moves along with the item.
    std::shared_ptr<TmxDragHelper> helper = {};
    std::vector<uint32_t> further_objects = {};
};

// The tool answers true to accept the step.
struct TM_ITEM_DRAG_DATA {
    HitList_Item item;
    DragState drag;
    std::shared_ptr<TmxDragHelper> helper = {};
};

struct TM_ITEM_DRAG_END_DATA {
    HitList_Item item;
    bool moved = false;  // a step was accepted
    std::shared_ptr<TmxDragHelper> helper = {};
    EHPOINT start = {}, end = {};
};

struct TM_ITEM_NUDGE_DATA {
    int16_t key = 0;  // an arrow
    HitList_Item item;
};

struct TM_ITEM_CONTEXTMENU_DISPLAY_DATA {
    HitList_Item item;
    EHPOINT point;

    // The tool's answers: what was chosen (-1 or 0: nothing), and whether it must be the current tool to do
    // it.
    int32_t command = -1;
    bool switch_tool = false;
};

struct TM_ITEM_CONTEXTMENU_COMMAND_DATA {
    HitList_Item item;
    int32_t command = 0;
    EHPOINT point;
};
