#include "app/tools/staves/staff_moves.h"

#include <algorithm>

#include "app/editing/staves/staff_distances.h"
#include "app/shell/current_view.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "engine/layout/update.h"
#include "engine/records/rounding.h"
#include "engine/store/options/option_variables.h"
#include "platform/texts.h"
#include "texts/1000-staff-edits.h"

namespace {

void add_to(int16_t& offset, OVPU by) { offset = saturated<int16_t>(offset + by.value); }

NAMEPOS moved(NAMEPOS place, EPOINT by) {
    add_to(place.horzOffset, by.x), add_to(place.vertOffset, by.y);
    place.SetIndivPos(true);
    return place;
}

NAMEPOS place_of_name(const StaffItem& item) {
    NAMEPOS place(item.place.tag, item.place.cmper);
    if (!place.GetIndivPos())
        static_cast<NamePosData&>(place) = item.is_abbreviated() ? uNAMEPOSAbrv : uNAMEPOS;
    return place;
}

// The selected staves, by a distance on the page.
void move_staves(EHPOINT dots, int32_t undo_name) {
    Edit edit(undo_name);
    for (const StaffItem& item : SelectedStaffItems()) {
        if (!item.is_staff()) continue;
        MoveStaff(item.list, item.number, item.system, DotsInStaff(dots, item.scale).y);
        if (g_bAutoSortStaves) SortStaves(item.list);
    }
    if (RecalcGlobals.autoUpdate) Force_UpdateLayout(false);
    edit.end();
    SetTamsorScrollRange();
    NewUpdateMusicView(kUpdateSoon);
}

// Only their handles show where the staves are going.
class StaffDragger : public TmxTrackMouse {
    bool StartDrag() override {
        for (SELECTIONS& handle : SelectTable().active()) handle.drag_origin = handle.handle;
        return true;
    }
    bool TrackCallBack() override {
        for (SELECTIONS& handle : SelectTable().selected())
            handle.handle.v = handle.drag_origin.v + drag().total.dots.v;
        SelectTable().DrawSelectionCrosshairs(true);
        return true;
    }
    bool EndDrag() override {
        SelectTable().DrawSelectionCrosshairs(false);
        return true;
    }
};

}  // namespace

void DragStaves(EHPOINT start) {
    StaffDragger dragger;
    if (dragger.TrackMouse(start, kConstrainByShift, true))
        move_staves({dragger.drag().total.dots.v, 0}, kUndoMoveStaves);
}

void DragNamesAndBrackets(EHPOINT start) {
    StaffItemDragHelper helper(kUndoMoveStaffName);
    helper.StartDrag(start);
    const bool moved = TrackMouse(start, kConstrainByShift, [&](const DragState& drag) {
        helper.MoveTo(drag.total.dots);
        SelectTable().DrawSelectionCrosshairs(true);
        return true;
    });
    SelectTable().DrawSelectionCrosshairs(false);
    helper.EndDrag(start, start, moved);
}

void NudgeStaffItems(int32_t arrow) {
    const EHPOINT by = DotOfArrow(arrow);
    if (IsStaffSelected()) return by.v != 0 ? move_staves(by, kUndoNudgeStaff) : void();
    StaffItemDragHelper helper(kUndoNudgeStaff);
    helper.StartDrag({});
    helper.MoveTo(by);
    helper.EndDrag({}, {}, true);
}

bool ResetSelectedPlaces() {
    Edit edit(kUndoResetStaffPlaces);
    for (const StaffItem& item : SelectedStaffItems()) {
        if (item.kind == StaffItem::kStaffName) {
            NAMEPOS place(item.place.tag, item.place.cmper);
            if (!place.GetIndivPos()) continue;
            place.SetIndivPos(false);
            place.SaveNamePos(item.place.tag, item.place.cmper, false, kLinkPositions);
        } else if (item.is_group()) {
            NEWGROUP group(item.list, item.number);
            if (item.kind == StaffItem::kGroupName)
                group.SetIndivPosFull(false), group.SetIndivPosAbrv(false);
            else
                group.bracketTop = group.bracketBottom = 0, group.bracketHorz = int16_t(DefBracketPos);
            group.SaveNewGroup(item.list, item.number);
        }
    }
    if (!edit.end()) return false;
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

StaffItemDragHelper::StaffItemDragHelper(int32_t undo_name) : undo_name_(undo_name) {
    for (const StaffItem& item : SelectedStaffItems()) {
        if (item.kind == StaffItem::kStaffName) names_.push_back({item, place_of_name(item)});
        if (item.is_group()) add_group(item);
    }
}

void StaffItemDragHelper::add_group(const StaffItem& item) {
    auto group = std::ranges::find_if(groups_, [&](const Group& other) {
        return other.item.list == item.list && other.item.number == item.number;
    });
    if (group == groups_.end()) group = groups_.insert(group, {item, NEWGROUP(item.list, item.number)});
    if (item.kind == StaffItem::kGroupName)
        (item.is_abbreviated() ? group->short_name : group->full_name) = true;
    group->top |= item.kind == StaffItem::kBracketTop;
    group->bottom |= item.kind == StaffItem::kBracketBottom;
}

bool StaffItemDragHelper::StartDrag(EHPOINT) { return edit_.emplace(undo_name_), true; }

void StaffItemDragHelper::MoveTo(EHPOINT dots) const {
    for (const Name& name : names_)
        moved(name.before, DotsInStaff(dots, name.item.scale))
            .SaveNamePos(name.item.place.tag, name.item.place.cmper, false, kLinkPositions);
    for (const Group& group : groups_) {
        const EPOINT by = DotsInStaff(dots, group.item.scale);
        NEWGROUP record = group.before;
        if (group.full_name) record.SetNamePosition(false, moved(record.GetNamePosition(false), by));
        if (group.short_name) record.SetNamePosition(true, moved(record.GetNamePosition(true), by));
        // Both ends stand at one distance from the system.
        if (group.top || group.bottom) add_to(record.bracketHorz, by.x);
        if (group.top) add_to(record.bracketTop, by.y);
        if (group.bottom) add_to(record.bracketBottom, by.y);
        record.SaveNewGroup(group.item.list, group.item.number);
    }
    NewUpdateMusicView(kUpdateNow | kUpdateCurrentWindow);
}

bool StaffItemDragHelper::EndDrag(EHPOINT, EHPOINT, bool) {
    if (edit_ && edit_->end()) NewUpdateMusicView(kUpdateSoon);
    return true;
}
