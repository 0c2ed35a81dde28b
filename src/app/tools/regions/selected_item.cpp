#include "app/tools/regions/selected_item.h"

#include <utility>

#include "app/shell/commands/layer_switch.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/item_messages.h"
#include "app/shell/music_view.h"
#include "app/tools/draggers.h"
#include "app/tools/edition.h"
#include "engine/reports/cell.h"
#include "engine/reports/hit_tests.h"
#include "engine/reports/page_space.h"
#include "engine/score/frames/layers.h"

namespace {

// Notes and measures are selected as a region.
constexpr uint32_t kMarkings = ~uint32_t(kReportEntry | kReportNote | kReportCell);

class StRaised {
public:
    explicit StRaised(bool& flag) : flag_(flag), before_(std::exchange(flag, true)) {}
    ~StRaised() { flag_ = before_; }

private:
    bool& flag_;
    const bool before_;
};

class StBorrowedTool {
public:
    explicit StBorrowedTool(ToolReceiver& tool) : tool_(tool) {
        if (tool_.id() != TTID_Selection) tool_.DoToolInit(kBorrowTool);
    }
    ~StBorrowedTool() {
        if (tool_.id() != TTID_Selection) tool_.DoToolExit(kBorrowTool);
    }

private:
    ToolReceiver& tool_;
};

class USTMouseTracker : public TmxObjectDragger {
public:
    USTMouseTracker(std::vector<uint32_t> objects, const TM_ITEM_DRAG_BEGIN_DATA& begin, ToolReceiver& tool)
        : TmxObjectDragger(std::move(objects)), begin_(begin), tool_(tool) {}

private:
    bool StartDrag() override {
        return TmxObjectDragger::StartDrag() && (!begin_.helper || begin_.helper->StartDrag(drag().start));
    }
    bool TrackCallBack() override {
        TmxObjectDragger::TrackCallBack();
        return tool_.DoDragItem({begin_.item, drag(), begin_.helper});
    }
    bool EndDrag() override {
        const bool ended =
            !begin_.helper || begin_.helper->EndDrag(drag().start, drag().current, drag().moved);
        return TmxObjectDragger::EndDrag() && ended;
    }

    const TM_ITEM_DRAG_BEGIN_DATA& begin_;
    ToolReceiver& tool_;
};

}  // namespace

TMXTOOLID GetObjectTool(const HitList_Item& item) {
    const bool is_cell = dynamic_cast<const IMTRACKER*>(item.report());
    if (item.cell() && item.cell()->flags & kCellShowsMirrors && !is_cell) return TTID_Mirror;
    return item.report() ? item.report()->GetObjectTool() : TTID_None;
}

bool SwitchToObjectTool(HitList_Item item, bool select) {
    const TMXTOOLID tool = GetObjectTool(item);
    if (!IsToolOffered(tool) || !IsToolAllowedForCurrentVoicing(tool)) return false;
    GetTamsorToolFromID(tool).DoSelectToolSwitch(item);
    SetCurrentTool(tool);
    if (select) CurrentTool().DoSelectItem(item);
    return true;
}

HitList ItemsAt(EHPOINT place, uint32_t kinds) {
    HitList hits;
    HitTestEPage({place.v, place.h, place.v, place.h}, kinds, kHitRests, hits);
    for (int32_t i = hits.count(); i-- > 0;)
        if (!IsToolOffered(GetObjectTool(hits[i]))) hits.DeleteItem(i);
    return hits;
}

bool SelectedItem::IsAt(EHPOINT place) const {
    return get() && get()->report()->HitTest(device_to_page(place));
}

bool SelectedItem::SelectAt(EHPOINT place) {
    Drop();
    if (CanPickItems()) hits_ = ItemsAt(place, kMarkings);
    if (hits_.count()) index_ = 0, Show();
    return get();
}

void SelectedItem::Step(int step) {
    if (!get()) return;
    Hilite(kHiliteNone);
    index_ = (index_ + step + hits_.count()) % hits_.count();
    Refresh();
    Show();
}

void SelectedItem::Drop() {
    Hilite(kHiliteNone);
    index_ = -1;
    hits_ = {};
}

void SelectedItem::Refresh() {
    if (!get()) return;
    const Report_Object* report = FindEPageReport(*get());
    if (!report) return Drop();
    hits_[index_].SetReport(*report);
    Hilite(kHiliteFill);
}

void SelectedItem::Hilite(HILITE_TYPE type) const {
    if (get()) get()->report()->Hilite(type);
}

// Tools work in the current layer.
void SelectedItem::Show() {
    Hilite(kHiliteFill);
    const ENTREPORT* entry = get() ? get()->entry() : nullptr;
    if (!entry || entry->layer == GetCurrentLayer()) return;
    const StRaised switching(busy_);
    LayerSwitch(entry->layer);
}

bool SelectedItem::WithToolOf(HitList_Item item,
                              const std::function<bool(ToolReceiver&, const HitList_Item&)>& operation) {
    const TMXTOOLID id = GetObjectTool(item);
    if (!IsToolOffered(id)) return false;
    const StRaised pending(busy_);
    ToolReceiver& tool = GetTamsorToolFromID(id);
    const StBorrowedTool borrowed(tool);
    return operation(tool, item);
}

bool SelectedItem::Change(const std::function<bool(ToolReceiver&, const HitList_Item&)>& operation) {
    if (!get()) return false;
    Hilite(kHiliteNone);
    const bool done = WithToolOf(*get(), operation);
    if (MusicView* view = GetCurrentMusicView()) view->page_cache();
    Refresh();
    return done;
}

bool SelectedItem::Drag(EHPOINT start) {
    return Change([start](ToolReceiver& tool, const HitList_Item& item) {
        TM_ITEM_DRAG_BEGIN_DATA begin{item, start};
        if (!tool.DoDragItemPrepare(begin)) return false;
        std::vector<uint32_t> objects = begin.further_objects;
        objects.insert(objects.begin(), item.report()->objectID);
        USTMouseTracker tracker(std::move(objects), begin, tool);
        const bool moved = tracker.TrackMouse(start, kConstrainByShift, true);
        TM_ITEM_DRAG_END_DATA end{item, moved, begin.helper, start, tracker.drag().current};
        tool.DoDragItemDone(end);
        return moved;
    });
}

bool SelectedItem::Nudge(int16_t arrow) {
    return Change([arrow](ToolReceiver& tool, const HitList_Item& item) {
        return tool.DoNudgeItem({arrow, item});
    });
}

// The next item on the same anchor takes the number of a deleted one, and must not be taken for it.
bool SelectedItem::Delete() {
    const bool deleted = Change(&ToolReceiver::DoDelete);
    if (deleted) Drop();
    return deleted;
}

bool SelectedItem::Clear() { return Change(&ToolReceiver::DoClear); }
