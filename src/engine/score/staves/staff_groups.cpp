#include "engine/score/staves/staff_groups.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/staves/name_positions.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/utility/files/byte_order.h"

bool NEWGROUP::LoadNewGroup(uint16_t list, int16_t group) {
    return LoadArrayFromDetails(kStaffGroupTag, list, uint16_t(group), 0, this, sizeof *this) == sizeof *this;
}
bool NEWGROUP::SaveNewGroup(uint16_t list, int16_t group) const {
    if (group <= 0) return false;
    SaveArrayToDetails(kStaffGroupTag, list, uint16_t(group), 0, this, sizeof *this);
    return true;
}

void NEWGROUP::DeleteGroup(uint16_t list, int16_t group) {
    NEWGROUP record;
    record.LoadNewGroup(list, group);
    for (const int16_t name : {record.fullNameBlock, record.abbrevNameBlock})
        if (name) DeleteTextBlock(uint16_t(name));
    DeleteDetailsMultiple(kStaffGroupTag, list, uint16_t(group));
}

int16_t NEWGROUP::GetNewGroupID(uint16_t list) {
    const uint16_t group = GetNewDetailsCmp2(kStaffGroupTag, list, 1);
    return group <= INT16_MAX ? int16_t(group) : int16_t(0);
}
bool NEWGROUP::SweepGroups(uint16_t list, int16_t& group) {
    uint16_t found = list;
    int16_t next = group;
    if (!SweepAllGroups(found, next) || found != list) return false;
    group = next;
    return true;
}
bool NEWGROUP::SweepAllGroups(uint16_t& list, int16_t& group, bool forward) {
    eDetailKey key{kStaffGroupTag, list, uint16_t(group), forward ? kAfterLastInci : int16_t(0)};
    if (!key.SweepDetails(kStaffGroupTag, 0, 0, forward)) return false;
    list = key.cmper1;
    group = int16_t(key.cmper2);
    return true;
}

bool NEWGROUP::GetSlots(uint16_t list, int16_t& first, int16_t& last) const {
    const IULIST staves(list);
    first = staves.GetIUSlotFromInst(firstStaff, kStaffTrack);
    last = staves.GetIUSlotFromInst(lastStaff, kStaffTrack);
    if (!first || !last) first = last = 0;
    if (first > last) std::swap(first, last);
    return first != 0;
}

NEWGROUP_BARSTYLE NEWGROUP::GetBarlineStyle() const {
    const int style = get_field<10, 2>(barlineFlags);
    return style <= kBarlinesOnlyInGaps ? NEWGROUP_BARSTYLE(style) : kBarlinesOnStaves;
}
void NEWGROUP::SetBarlineStyle(NEWGROUP_BARSTYLE style) {
    set_field<10, 2>(barlineFlags, style >= 0 && style <= kBarlinesOnlyInGaps ? style : kBarlinesOnStaves);
}

NAMEPOS NEWGROUP::GetNamePosition(bool abbreviated) const {
    const DEFGROUPPOS& usual = abbreviated ? uDefGroupNameAbrvPos : uDefGroupNameFullPos;
    NAMEPOS place(NamePosData{usual.horzOffset, usual.vertOffset, {}, usual.nameFlags});
    place.SetIndivPos(false);
    if (abbreviated && GetIndivPosAbrv())
        place.Reset(abbrevNameHorz, abbrevNameVert, true, GetJustifyAbrv(), GetAlignAbrv(),
                    GetExpandSingleWordAbrv());
    if (!abbreviated && GetIndivPosFull())
        place.Reset(fullNameHorz, fullNameVert, true, GetJustifyFull(), GetAlignFull(),
                    GetExpandSingleWordFull());
    return place;
}

void NEWGROUP::SetNamePosition(bool abbreviated, const NAMEPOS& place) {
    if (abbreviated) {
        place.GetOffsets(abbrevNameHorz, abbrevNameVert);
        SetIndivPosAbrv(place.GetIndivPos());
        SetJustifyAbrv(place.GetJustify()), SetAlignAbrv(place.GetAlign());
        SetExpandSingleWordAbrv(place.GetExpandSingleWord());
    } else {
        place.GetOffsets(fullNameHorz, fullNameVert);
        SetIndivPosFull(place.GetIndivPos());
        SetJustifyFull(place.GetJustify()), SetAlignFull(place.GetAlign());
        SetExpandSingleWordFull(place.GetExpandSingleWord());
    }
}

void NEWGROUP::ReverseBytes() { reverse_words(*this); }

void DeleteStaffFromGroups(uint16_t list, int16_t slot, int16_t staff) {
    for (int16_t number = 0; NEWGROUP::SweepGroups(list, number);) {
        NEWGROUP group(list, number);
        if (group.firstStaff == staff && group.lastStaff == staff) {
            NEWGROUP::DeleteGroup(list, number);
            continue;
        }
        int16_t* end = group.firstStaff == staff  ? &group.firstStaff
                       : group.lastStaff == staff ? &group.lastStaff
                                                  : nullptr;
        if (!end) continue;
        // The last staff may be stored above the first.
        int16_t top, bottom;
        const bool is_top = group.GetSlots(list, top, bottom) ? slot == top : end == &group.firstStaff;
        const int16_t inward = int16_t(is_top ? slot + 1 : slot - 1);
        if (const int16_t neighbour = GetInstFromIUSlot(list, inward)) *end = neighbour;
        group.SaveNewGroup(list, number);
    }
}

int16_t LoadBracketList(uint16_t number, BRACKSPEC* brackets, int16_t most) {
    most = std::clamp<int16_t>(most, 0, kMostBrackets);
    const int16_t loaded = LoadDetailsBlock(kBracketListTag, number, 0, 0, most, brackets);
    return int16_t(std::find_if(brackets, brackets + loaded, [](const BRACKSPEC& one) { return !one.kind; }) -
                   brackets);
}
uint16_t SaveBracketList(uint16_t number, const BRACKSPEC* brackets, int16_t count) {
    if (!number) number = GetNewDetailsCmp1(kBracketListTag, 1, 0);
    if (!number) return 0;
    const BRACKSPEC* end = brackets + std::clamp<int16_t>(count, 0, kMostBrackets);
    end = std::find_if(brackets, end, [](const BRACKSPEC& one) { return !one.kind; });
    return SaveAllDetails(kBracketListTag, number, 0, brackets, int(end - brackets)) ? number : uint16_t(0);
}
