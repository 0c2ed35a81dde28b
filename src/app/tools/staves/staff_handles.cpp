#include "app/tools/staves/staff_handles.h"

#include <algorithm>

#include "app/editing/current_region.h"
#include "app/tools/selection_table.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/reports/asks.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/hit_list.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "engine/score/staves/name_positions.h"
#include "engine/score/time/regions.h"

namespace {

class StaffHandles {
public:
    StaffHandles(SELTABLE& table, EPage& page, HandleShape shape)
        : table_(table), page_(page), shape_(shape) {}

    void add_all() {
        for (const SSYSINFO& system : page_.systems)
            for (const IMTSTAFFINFO& staff : system.staves)
                if (!staff.hidden && staff.record.staff != kTapTempoStaff) add_staff(system, staff);
        for (const Group_Name_Object& name : page_.spanning.list<Group_Name_Object>())
            add_drawn(add_group(StaffItem::kGroupName, name.group), name);
        for (const Group_Bracket_Object& bracket : page_.spanning.list<Group_Bracket_Object>()) {
            const EBOUNDRECT& box = bracket.bounds;
            const OVPU middle = to_ovpu((box.left + box.right) / 2);
            add_group(StaffItem::kBracketTop, bracket.group)
                .SetDevicePoint(page_to_device({middle, to_ovpu(box.top)}));
            add_group(StaffItem::kBracketBottom, bracket.group)
                .SetDevicePoint(page_to_device({middle, to_ovpu(box.bottom)}));
        }
    }

private:
    SELECTIONS& add(const StaffItem& item) {
        SELECTIONS& handle = table_.AddSelect({.cmper1 = item.list,
                                               .cmper2 = uint16_t(item.number),
                                               .tag = kStaffSlotTag,
                                               .inci = item.system,
                                               .data0 = item.kind});
        handle.aux = item;
        handle.shape = shape_;
        return handle;
    }

    static void add_drawn(SELECTIONS& handle, const Report_Object& drawn) {
        handle.objectID = drawn.objectID;
        handle.SetBeside(drawn.bounds);
    }

    void add_staff(const SSYSINFO& system, const IMTSTAFFINFO& staff) {
        const SSYSTRACKER& tracker = system.tracker;
        const OVPU left = scaled(tracker.left, std::max(tracker.systemScale, 1), 10000);
        const DUNIT x = page_to_hard({left, 0}).h + GetSelectionHandleWidth();
        StaffItem item{StaffItem::kStaff, page_.staffList, staff.record.staff, tracker.system,
                       tracker.systemScale};
        add(item).handle = {staff.top, x};
        if (tracker.staffList != page_.staffList) {
            item.kind = StaffItem::kStaffOfSystem, item.list = tracker.staffList;
            add(item).handle = {std::max(staff.bottom, staff.top + GetSelectionHandleHeight()), x};
        }
        if (IsEmpty(staff.name.bounds)) return;
        NAMEPOS place;
        staff.definition.GetStaffNamePosition(item.is_abbreviated(), place);
        item.kind = StaffItem::kStaffName, item.list = tracker.staffList;
        item.place = {place.sourceTag, place.sourceCmper};
        add_drawn(add(item), staff.name);
    }

    SELECTIONS& add_group(StaffItem::Kind kind, const GroupKey& group) {
        const SSYSINFO* system = page_.find_sysinfo(group.system);
        return add(
            {kind, group.list, group.group, group.system, system ? system->tracker.systemScale : 10000});
    }

    SELTABLE& table_;
    EPage& page_;
    const HandleShape shape_;
};

}  // namespace

bool StaffItem::IsSameAs(const StaffItem& other) const {
    if (kind != other.kind) return false;
    if (kind == kStaffName) return place == other.place;
    return list == other.list && number == other.number &&
           (kind != kGroupName || is_abbreviated() == other.is_abbreviated());
}

const StaffItem& ItemOf(const SELECTIONS& handle) { return std::any_cast<const StaffItem&>(handle.aux); }

void BuildStaffHandles(bool hidden) {
    SelectTable().Rebuild([hidden](SELTABLE& table) {
        if (EPage* page = GetCurrentEPagePtr())
            StaffHandles(table, *page, hidden ? kInvisibleHandle : kHollowHandle).add_all();
    });
}

std::vector<StaffItem> SelectedStaffItems() {
    std::vector<StaffItem> items;
    for (const SELECTIONS& handle : SelectTable().selected()) {
        const StaffItem& item = ItemOf(handle);
        if (std::ranges::none_of(items, [&](const StaffItem& other) { return other.IsSameAs(item); }))
            items.push_back(item);
    }
    return items;
}

bool IsStaffSelected() { return std::ranges::any_of(SelectedStaffItems(), &StaffItem::is_staff); }

void SettleStaffSelection() {
    const std::vector<StaffItem> items = SelectedStaffItems();
    const auto staff = std::ranges::find_if(items, &StaffItem::is_staff);
    for (SELECTIONS& handle : SelectTable().active()) {
        const StaffItem& item = ItemOf(handle);
        if (item.is_staff())
            handle.selected = handle.selected && item.kind == staff->kind;
        else
            handle.selected =
                std::ranges::any_of(items, [&](const StaffItem& i) { return i.IsSameAs(item); });
    }
    SelectTable().sel_update();
}

void TakeStaffHandle(SELECTIONS& taken, bool toggle) {
    const StaffItem item = ItemOf(taken);
    SelectTable().ShiftSelect(taken, toggle);
    for (SELECTIONS& handle : SelectTable().active()) {
        const StaffItem& other = ItemOf(handle);
        const bool of_one_kind = item.is_staff()   ? item.kind == other.kind
                                 : item.is_group() ? other.is_group()
                                                   : other.kind == item.kind;
        handle.selected = handle.selected && of_one_kind && (taken.selected || !other.IsSameAs(item));
    }
    SettleStaffSelection();
}

void SelectStavesOfRegion() {
    const TMXREGION region = GetCurrentRegion(false);
    if (region.IsOrvenaRegionEmpty()) return;
    const std::vector<int16_t> staves = RegionStaves(region);
    for (SELECTIONS& handle : SelectTable().active())
        if (ItemOf(handle).kind == StaffItem::kStaff)
            handle.selected = std::ranges::count(staves, ItemOf(handle).number) != 0;
    SettleStaffSelection();
}

bool SelectStaffItem(const HitList_Item& hit) {
    const auto* staff = dynamic_cast<const StaffName_Object*>(hit.report());
    const auto* name = dynamic_cast<const Group_Name_Object*>(hit.report());
    const auto* bracket = dynamic_cast<const Group_Bracket_Object*>(hit.report());
    if (!staff && !name && !bracket) return false;
    const auto is_hit = [&](const StaffItem& item) {
        if (staff)
            return item.kind == StaffItem::kStaffName && item.number == staff->item &&
                   item.system == staff->system;
        const GroupKey& group = name ? name->group : bracket->group;
        return (name ? item.kind == StaffItem::kGroupName : item.kind >= StaffItem::kBracketTop) &&
               item.list == group.list && item.number == group.group && item.system == group.system;
    };
    for (SELECTIONS& handle : SelectTable().active()) handle.selected = is_hit(ItemOf(handle));
    SettleStaffSelection();
    return true;
}
