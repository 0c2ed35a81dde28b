#include <algorithm>
#include <cstdlib>

#include "engine/records/far_limits.h"
#include "engine/records/tags.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

constexpr OVPU kMiddleOfStaff = 48;  // below its separation

}  // namespace

int16_t IULIST::Load(uint16_t list) {
    constexpr int kSlotIncis = sizeof(INSTUSED) / kOtherSize;
    list_ = list;
    SetSizeRaw(CountOtherIncis(kStaffSlotTag, list) / kSlotIncis);
    if (count()) LoadOthersBlock(kStaffSlotTag, list, 0, int16_t(count() * kSlotIncis), storage());
    for (INSTUSED& slot : *this) slot.separation = within_limits(slot.separation);
    return int16_t(count());
}

void IULIST::Save(uint16_t list, bool in_step) {
    list_ = list;
    SaveArrayToOthers(kStaffSlotTag, list, 0, storage(), size_t(count()) * sizeof(INSTUSED));
    if (in_step) KeepListsInStep(*this);
}

int16_t IULIST::GetInstFromIUSlot(int16_t slot, IU_TRACK_TYPE track, INSTUSED* out) const {
    INSTUSED record;
    const bool found = GetItem(slot - 1, record);
    if (out) *out = record;
    return found && (track == kAnyTrack || track == record.GetIUTrackType()) ? record.staff : int16_t(0);
}

int16_t IULIST::GetIUSlotFromInst(int16_t staff, IU_TRACK_TYPE track, INSTUSED* out) const {
    const auto* found = std::ranges::find_if(*this, [&](const INSTUSED& slot) {
        return slot.staff == staff && (track == kAnyTrack || track == slot.GetIUTrackType());
    });
    if (!staff || found == end()) return 0;
    if (out) *out = *found;
    return int16_t(found - begin() + 1);
}

bool IULIST::set_IU(int16_t slot, const INSTUSED& record) {
    return slot == count() + 1 ? AddItem(record) >= 0 : PutItem(slot - 1, record);
}

bool IULIST::SortSepar() {
    const auto height = [](const INSTUSED& slot) {
        return slot.staff == kTapTempoStaff ? OVPU::max() : slot.separation;
    };
    if (std::ranges::is_sorted(*this, std::greater(), height)) return false;
    std::stable_sort(begin(), end(),
                     [&](const INSTUSED& a, const INSTUSED& b) { return height(a) > height(b); });
    return true;
}

OVPU IULIST::GetTopStaffSepar() const {
    return count() ? std::ranges::max_element(*this, {}, &INSTUSED::separation)->separation : OVPU(0);
}

OVPU IULIST::GetBottomStaffSepar(bool all_tracks) const {
    OVPU bottom = OVPU::max();
    for (const INSTUSED& slot : *this)
        if (all_tracks || (slot.staff != kTapTempoStaff && slot.GetIUTrackType() == kStaffTrack))
            bottom = std::min(bottom, slot.separation);
    return bottom == OVPU::max() ? OVPU(0) : bottom;
}

OVPU IULIST::ResetSeparValues(OVPU amount) {
    const OVPU top = GetTopStaffSepar();
    if (top == 0) return top;
    const INSTUSED* topmost = std::ranges::find(*this, top, &INSTUSED::separation);
    for (INSTUSED& slot : *this)
        slot.separation = &slot == topmost ? OVPU(0) : slot.separation - amount - top;
    return top;
}

OVPU IULIST::GetStaffSystemBottom(int16_t system, bool all_tracks) const {
    const uint16_t own = GetIUListOfSystem(system, list_);
    return own == list_ ? GetBottomStaffSepar(all_tracks) : IULIST(own).GetBottomStaffSepar(all_tracks);
}

int16_t IULIST::ssys_spot(OVPU position, IU_TRACK_TYPE* track) const {
    const INSTUSED* nearest = nullptr;
    const auto distance = [&](const INSTUSED& slot) {
        return std::abs((slot.separation - kMiddleOfStaff - position).value);
    };
    for (const INSTUSED& slot : *this)
        if (!nearest || distance(slot) < distance(*nearest) ||
            (distance(slot) == distance(*nearest) && slot.separation > nearest->separation))
            nearest = &slot;
    if (!nearest) return 0;
    if (track) *track = nearest->GetIUTrackType();
    return nearest->staff;
}

OVPU stave_depth(uint16_t list, bool all_tracks) { return IULIST(list).GetBottomStaffSepar(all_tracks); }
OVPU GetStaffSystemBottom(uint16_t list, int16_t system, bool all_tracks) {
    return IULIST(list).GetStaffSystemBottom(system, all_tracks);
}
int16_t ssys_spot(uint16_t list, OVPU position, IU_TRACK_TYPE* track) {
    return IULIST(list).ssys_spot(position, track);
}
