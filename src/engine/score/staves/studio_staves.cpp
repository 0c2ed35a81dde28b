#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"

// The studio view shows each list of the scroll view with the tap-tempo staff and the audio track on top.
// Both lists have the same staves in the same order.

namespace {

constexpr OVPU kStudioTop = 104, kStudioDistance = 420;

// The staff that both lists share because of this slot, or 0.
int16_t shared_staff(const INSTUSED& slot) {
    return slot.GetIUTrackType() == kStaffTrack && slot.staff != kTapTempoStaff ? slot.staff : int16_t(0);
}

bool is_ready_for_studio(uint16_t list) { return GetInstFromIUSlot(list, 1) == kTapTempoStaff; }

}  // namespace

uint16_t INSTUSED::GetMatchingStudioViewIUCmper(uint16_t list) {
    if (!IsScrollViewIUCmper(list)) return list;
    return list == kScoreStaves ? uint16_t(kStudioStaves) : uint16_t(list - kFirstStaffSet + kFirstStudioSet);
}
uint16_t INSTUSED::GetMatchingScrollViewIUCmper(uint16_t list) {
    if (!IsStudioViewIUCmper(list)) return list;
    return list == kStudioStaves ? uint16_t(kScoreStaves) : uint16_t(list - kFirstStudioSet + kFirstStaffSet);
}
uint16_t GetMatchingList(uint16_t list) {
    return is_studio_list(list) ? INSTUSED::GetMatchingScrollViewIUCmper(list)
                                : INSTUSED::GetMatchingStudioViewIUCmper(list);
}

OVPU CalcStudioSepar(int16_t index) { return index ? kStudioTop - kStudioDistance * index : OVPU(0); }

void INSTUSED::RespaceStudioIUList(uint16_t list) {
    IULIST staves(list);
    for (int16_t i = 0; i < staves.count(); ++i) staves[i].separation = CalcStudioSepar(i);
    staves.Save(list, false);
}

void INSTUSED::DuplicateIULISTForStudio(uint16_t list) {
    const uint16_t studio = GetMatchingStudioViewIUCmper(list);
    if (studio == list) return;
    IULIST staves;
    INSTUSED tap_tempo;
    tap_tempo.staff = kTapTempoStaff;
    staves.AddItem(tap_tempo);
    for (const INSTUSED& slot : IULIST(studio))
        if (slot.GetIUTrackType() == kAudioTrack) staves.AddItem(slot);
    staves.Append(IULIST(list));
    for (int16_t i = 0; i < staves.count(); ++i) staves[i].separation = CalcStudioSepar(i);
    staves.Save(studio, false);
}

void KeepListsInStep(uint16_t list, const INSTUSED& before, const INSTUSED& after) {
    const uint16_t match = GetMatchingList(list);
    const int16_t old_staff = shared_staff(before), new_staff = shared_staff(after);
    if (match == list || old_staff == new_staff) return;
    if (!old_staff && is_studio_list(match) && !is_ready_for_studio(match))
        return INSTUSED::DuplicateIULISTForStudio(list);

    IULIST staves;
    if (!staves.Load(match)) return;
    const int16_t old_slot = staves.GetIUSlotFromInst(old_staff, kStaffTrack);
    if (!new_staff) {
        staves.DeleteItem(old_slot - 1);
    } else if (!staves.GetIUSlotFromInst(new_staff, kStaffTrack)) {
        INSTUSED slot = after;
        slot.separation = staves.GetBottomStaffSepar(false) + gDefaultStaffSepar;
        if (old_slot) slot.separation = staves[old_slot - 1].separation;
        if (old_slot || !old_staff) staves.set_IU(old_slot ? old_slot : int16_t(staves.count() + 1), slot);
    }
    staves.Save(match, false);
    for (const uint16_t changed : {list, match})
        if (is_studio_list(changed)) INSTUSED::RespaceStudioIUList(changed);
}

void KeepListsInStep(const IULIST& staves) {
    const uint16_t list = staves.list_number(), match = GetMatchingList(list);
    if (match == list) return;
    if (is_studio_list(match) && !is_ready_for_studio(match)) return INSTUSED::DuplicateIULISTForStudio(list);
    const IULIST old(match);
    if (!old.count()) return;

    // Separations belong to places, not to staves.
    IULIST now, places;
    for (const INSTUSED& slot : old) (shared_staff(slot) ? places : now).AddItem(slot);
    OVPU separation;
    int32_t place = 0;
    for (INSTUSED slot : staves) {
        if (!shared_staff(slot)) continue;
        separation = place < places.count() ? places[place].separation : separation + gDefaultStaffSepar;
        slot.separation = separation;
        now.AddItem(slot);
        ++place;
    }
    now.Save(match, false);
    if (is_studio_list(match)) INSTUSED::RespaceStudioIUList(match);
}
