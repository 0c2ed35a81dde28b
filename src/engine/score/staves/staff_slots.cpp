#include "engine/score/staves/staff_slots.h"

#include <array>
#include <bit>
#include <cstddef>

#include "engine/records/far_limits.h"
#include "engine/records/tags.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr int kSlotIncis = 2;
constexpr uint16_t kBeforeFirstList = 0xFFFF;  // no list has this number

int16_t count_slots(uint16_t list) { return int16_t(CountOtherIncis(kStaffSlotTag, list) / kSlotIncis); }

// Before the slot with this index; later ones move down.
void insert_slot(uint16_t list, int index, const INSTUSED& record) {
    const auto incis = std::bit_cast<std::array<OTHERBLOCK, kSlotIncis>>(record);
    for (int i = 0; i < kSlotIncis; ++i)
        InsertOther(kStaffSlotTag, list, int16_t(index * kSlotIncis + i), &incis[size_t(i)]);
}

}  // namespace

bool INSTUSED::Load(uint16_t list, int16_t index, int16_t* count) {
    if (count) *count = count_slots(list);
    if (index >= 0 &&
        LoadOthersBlock(kStaffSlotTag, list, int16_t(index * kSlotIncis), kSlotIncis, this) == kSlotIncis) {
        separation = within_limits(separation);
        return true;
    }
    *this = INSTUSED();
    return false;
}

int16_t INSTUSED::Save(uint16_t list, int16_t index, bool in_step) const {
    const int16_t count = count_slots(list);
    if (index < 0 || index > count) index = count;
    INSTUSED before;
    before.Load(list, index);
    SaveArrayToOthers(kStaffSlotTag, list, int16_t(index * kSlotIncis), this, sizeof *this, false);
    if (in_step) KeepListsInStep(list, before, *this);
    return index;
}

bool INSTUSED::Exist(uint16_t list, int16_t index) {
    return index >= 0 && ExistOther(kStaffSlotTag, list, int16_t(index * kSlotIncis + 1));
}

bool INSTUSED::Delete(uint16_t list, bool) { return DeleteOthersMultiple(kStaffSlotTag, list); }

bool INSTUSED::Delete(uint16_t list, int16_t index, bool in_step) {
    INSTUSED before;
    if (!before.Load(list, index)) return false;
    for (int i = 0; i < kSlotIncis; ++i) DeleteOther(kStaffSlotTag, list, int16_t(index * kSlotIncis));
    if (in_step) KeepListsInStep(list, before, INSTUSED());
    return true;
}

bool INSTUSED::Sweep(uint16_t& list, bool forward) {
    const bool from_start = forward && list == kBeforeFirstList;
    eOtherKey key{kStaffSlotTag, from_start ? uint16_t(0) : list, kBeforeFirstInci};
    if (!from_start) key.inci = forward ? kAfterLastInci : int16_t(0);
    if (!key.SweepOthers(kStaffSlotTag, 0, forward) || key.cmper == kBeforeFirstList) return false;
    list = key.cmper;
    return true;
}

void INSTUSED::ReverseBytes() {
    reverse_words(*this, 0, offsetof(INSTUSED, separation));
    separation = OVPU(reversed_bytes(separation.value));
    range.ReverseBytes();
}

int16_t GetInstFromIUSlot(uint16_t list, int16_t slot, IU_TRACK_TYPE track, INSTUSED* out) {
    INSTUSED local;
    INSTUSED& record = out ? *out : local;
    if (slot < 1) return 0;
    record.Load(list, int16_t(slot - 1));
    return track == kAnyTrack || track == record.GetIUTrackType() ? record.staff : int16_t(0);
}

int16_t GetIUSlotFromInst(uint16_t list, int16_t staff, IU_TRACK_TYPE track, INSTUSED* out) {
    INSTUSED record;
    for (int16_t slot = 1; GetInstFromIUSlot(list, slot, kAnyTrack, &record); ++slot) {
        if (record.staff != staff || (track != kAnyTrack && track != record.GetIUTrackType())) continue;
        if (out) *out = record;
        return slot;
    }
    return 0;
}

int16_t CountInstruments(uint16_t list, IU_TRACK_TYPE track) {
    INSTUSED record;
    int16_t count = 0;
    for (int16_t slot = 1; GetInstFromIUSlot(list, slot, kAnyTrack, &record); ++slot)
        count += track == kAnyTrack || track == record.GetIUTrackType();
    return count;
}

int16_t ConvertIUSlot(int16_t slot, uint16_t from, uint16_t to) {
    if (from == to) return slot;
    INSTUSED record;
    return GetInstFromIUSlot(from, slot, kAnyTrack, &record)
               ? GetIUSlotFromInst(to, record.staff, record.GetIUTrackType())
               : int16_t(0);
}

int16_t GetTopSlot(uint16_t list) {
    if (!is_studio_list(list)) return 1;
    INSTUSED record;
    for (int16_t slot = 1; GetInstFromIUSlot(list, slot, kAnyTrack, &record); ++slot)
        if (record.staff != kTapTempoStaff && record.GetIUTrackType() == kStaffTrack) return slot;
    return 0;
}

int16_t AppendIU(uint16_t list, int16_t, const INSTUSED& record) {
    return int16_t(record.Save(list, -1, true) + 1);
}

int16_t InsertIU(uint16_t list, int16_t slot, const INSTUSED& record) {
    if (slot < 1 || slot > count_slots(list)) return AppendIU(list, 0, record);
    const uint16_t match = GetMatchingList(list);
    const int16_t match_slot = match != list && record.GetIUTrackType() == kStaffTrack
                                   ? ConvertIUSlot(slot, list, match)
                                   : int16_t(0);
    insert_slot(list, slot - 1, record);
    if (match_slot) insert_slot(match, match_slot - 1, record);
    for (const uint16_t changed : {list, match})
        if (is_studio_list(changed)) INSTUSED::RespaceStudioIUList(changed);
    return slot;
}

void MoveSlotsBelow(uint16_t list, int16_t slot, OVPU down) {
    INSTUSED below;
    for (int16_t index = slot; below.Load(list, index); ++index) {
        below.separation -= down;
        below.Save(list, index, false);
    }
}

bool DeleteIUSlot(uint16_t list, int16_t slot, bool close_gap) {
    INSTUSED record, next;
    if (!record.Load(list, int16_t(slot - 1))) return false;
    if (list == kStudioStaves && record.GetIUTrackType() == kStaffTrack)
        return DeleteIUSlot(kScoreStaves, ConvertIUSlot(slot, kStudioStaves, kScoreStaves), false);
    next.Load(list, slot);
    INSTUSED::Delete(list, int16_t(slot - 1), true);
    if (is_studio_list(list))
        INSTUSED::RespaceStudioIUList(list);
    else if (const OVPU gap = next.separation - record.separation; close_gap && gap != 0)
        MoveSlotsBelow(list, int16_t(slot - 1), gap);
    return true;
}

void DeleteIUList(uint16_t list, bool with_groups) {
    INSTUSED::Delete(list, false);
    if (!with_groups) return;
    for (int16_t group = 0; NEWGROUP::SweepGroups(list, group);) NEWGROUP::DeleteGroup(list, group);
}

uint16_t GetIUListOfSystem(int16_t system, uint16_t list) {
    SSPEC record;
    const bool own = system > 0 && record.Load(system) && record.systemFlags & kSystemHasOwnStaves &&
                     INSTUSED::Exist(uint16_t(system), 0);
    return own ? uint16_t(system) : list;
}

OVPU GetDefaultStaffSepar() { return gDefaultStaffSepar; }
void SetDefaultStaffSepar(OVPU separation) { gDefaultStaffSepar = separation; }
OVPU GetDefaultStaffSeparIncr() { return gDefaultStaffSeparIncr; }
void SetDefaultStaffSeparIncr(OVPU increment) { gDefaultStaffSeparIncr = increment; }
bool GetAutoAdjustStaffSepar() { return gAutoAdjustStaffSepar; }
void SetAutoAdjustStaffSepar(bool on) { gAutoAdjustStaffSepar = on; }
