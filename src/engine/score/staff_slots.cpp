#include "engine/score/staff_slots.h"

#include "engine/records/tags.h"
#include "engine/store/arrays.h"
#include "engine/store/others.h"

namespace {

constexpr int kSlotIncis = 2;

}  // namespace

bool INSTUSED::Load(uint16_t list, int16_t index, int16_t* count) {
    if (count) *count = int16_t(CountOtherIncis(kStaffSlotTag, list) / kSlotIncis);
    if (index >= 0 &&
        LoadOthersBlock(kStaffSlotTag, list, int16_t(index * kSlotIncis), kSlotIncis, this) == kSlotIncis)
        return true;
    *this = INSTUSED();
    return false;
}

int16_t INSTUSED::Save(uint16_t list, int16_t index, bool in_step) const {
    const int16_t count = int16_t(CountOtherIncis(kStaffSlotTag, list) / kSlotIncis);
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
