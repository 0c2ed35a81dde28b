#pragma once

#include <cstdint>
#include <functional>

#include "app/shell/tool_receiver.h"
#include "engine/graphics/display/overlay.h"
#include "engine/reports/hit_list.h"

// The tool that edits an item; TTID_None for one without a report.
TMXTOOLID GetObjectTool(const HitList_Item& item);
// Makes that tool the current one; with `select` it is given the item.
bool SwitchToObjectTool(HitList_Item item, bool select);

// What lies at a place in the view, of these ReportKinds, as far as the program has a tool for it.
HitList ItemsAt(EHPOINT place, uint32_t kinds);

// The one drawn thing that the selection tool holds, and the others that lay under the same click. All that
// is done to it is done by its own tool, which is borrowed for the moment.
class SelectedItem {
public:
    // Null when nothing is selected.
    const HitList_Item* get() const { return index_ < 0 ? nullptr : &hits_[index_]; }
    bool IsAt(EHPOINT place) const;

    // False when there is nothing.
    bool SelectAt(EHPOINT place);
    // To the next of those that were hit, or with -1 to the one before.
    void Step(int step);
    void Drop();
    // After the page was drawn anew: finds the item again, or drops it.
    void Refresh();
    void Hilite(HILITE_TYPE type) const;

    // These answer whether the item's tool did it.
    bool Drag(EHPOINT start);
    bool Nudge(int16_t arrow);
    bool Delete();
    bool Clear();

    // Opens the item's tool for one operation, with the selection tool staying the current one.
    bool WithToolOf(HitList_Item item,
                    const std::function<bool(ToolReceiver&, const HitList_Item&)>& operation);
    // Meanwhile, and while it changes the layer, the selection tool leaves the item alone.
    bool busy() const { return busy_; }

private:
    void Show();
    bool Change(const std::function<bool(ToolReceiver&, const HitList_Item&)>& operation);

    HitList hits_;
    int32_t index_ = -1;
    bool busy_ = false;
};
