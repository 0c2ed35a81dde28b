#include "engine/score/staves/staff_lists.h"

#include <strings.h>

#include <algorithm>

#include "engine/records/region.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/utility/texts/texts.h"
#include "texts/138-staff-lists.h"

namespace {

constexpr size_t kLongestName = 127;
constexpr int16_t kStaffListTags[] = {kScoreStaffListTag, kForcedScoreStaffListTag, kPartsStaffListTag,
                                      kForcedPartsStaffListTag};

bool is_staff_list_tag(int16_t tag) { return std::ranges::count(kStaffListTags, tag) > 0; }

TMXLIST<int16_t> load_staves(int16_t tag, uint16_t number) {
    TMXLIST<int16_t> staves;
    TMXLIST<OTHERBLOCK> records;
    LoadAllOthers(tag, number, records);
    for (const OTHERBLOCK& record : records)
        for (const uint16_t staff : record.words) {
            if (!staff) break;
            staves.AddItem(int16_t(staff));
        }
    return staves;
}

TMXLIST<int16_t> all_staves() {
    TMXLIST<int16_t> staves;
    for (const INSTUSED& slot : IULIST(kScoreStaves))
        if (slot.GetIUTrackType() == kStaffTrack) staves.AddItem(slot.staff);
    return staves;
}

bool is_last_slot(uint16_t staves, int16_t slot) {
    return staves != 0xFFFF && slot != -1 && !INSTUSED::Exist(staves, slot);
}

// Whether one of them is the staff in this slot.
bool names_staff(const TMXLIST<int16_t>& list, int16_t staff, uint16_t staves, int16_t slot) {
    return staff != kTapTempoStaff && std::ranges::any_of(list, [&](int16_t value) {
               return value == staff || value == SHOW_ON_ALL_STAVES ||
                      (value == SHOW_ON_TOP_STAFF && slot == GetTopSlot(staves)) ||
                      (value == SHOW_ON_BOTTOM_STAFF && slot != -1 &&
                       is_last_slot(staves, GetIUSlotFromInst(staves, staff)));
           });
}

bool shows_as_in_parts() {
    return PartExtractMode != kNoExtraction || ShowExpressionsAndRepeatsForParts ||
           CurrOrvenaDocClass::CurrentOrvenaPart != 0;
}

void add_missing(TMXLIST<int16_t>& list, const TMXLIST<int16_t>& staves) {
    for (const int16_t staff : staves)
        if (!std::ranges::count(list, staff)) list.AddItem(staff);
}

// True when some staff was replaced. Those without a counterpart go.
bool adjust(TMXLIST<int16_t>& list, uint16_t from, uint16_t to, int16_t first_slot) {
    bool replaced = false;
    TMXLIST<int16_t> adjusted;
    for (const int16_t value : list) {
        int16_t now = value;
        if (value > 0) {
            const int16_t slot = GetIUSlotFromInst(from, value, kStaffTrack);
            now = slot ? GetInstFromIUSlot(to, int16_t(first_slot + slot - 1), kStaffTrack) : int16_t(0);
            replaced |= now && now != value;
        }
        if (now) adjusted.AddItem(now);
    }
    list = adjusted;
    return replaced;
}

}  // namespace

std::string GetDefaultStaffListName(int16_t number) {
    return platform::fill_text(HardGetString(kStaffListName), {number});
}

TMXLIST<int16_t>* ShowStaffList::list(int16_t tag) {
    return const_cast<TMXLIST<int16_t>*>(std::as_const(*this).list(tag));
}
const TMXLIST<int16_t>* ShowStaffList::list(int16_t tag) const {
    switch (tag) {
        case kScoreStaffListTag:
            return &score;
        case kForcedScoreStaffListTag:
            return &forced_score;
        case kPartsStaffListTag:
            return &parts;
        case kForcedPartsStaffListTag:
            return &forced_parts;
        default:
            return nullptr;
    }
}

void ShowStaffList::LoadShowStaffList(int16_t of, bool load_name) {
    number = of;
    if (load_name) {
        name = LoadStringFromOthers(kStaffListNameTag, uint16_t(number), 0);
        if (name.empty()) name = GetDefaultStaffListName(number);
    }
    for (const int16_t tag : kStaffListTags) *list(tag) = load_staves(tag, uint16_t(number));
}

void ShowStaffList::SaveShowStaffList(int16_t as) {
    if (!as && !number) number = NewShowStaffList();
    if (!as) as = number;
    if (as <= 0) return;
    if (name.empty()) name = GetDefaultStaffListName(as);
    SaveStringToOthers(kStaffListNameTag, uint16_t(as), 0, name);
    for (const int16_t tag : kStaffListTags)
        SaveArrayToOthers(tag, uint16_t(as), 0, list(tag)->storage(),
                          size_t(list(tag)->count()) * sizeof(int16_t));
}

int16_t ShowStaffList::NewShowStaffList() {
    return int16_t(GetNewOthersCmper(kStaffListNameTag, 1, INT16_MAX, true));
}
void ShowStaffList::DeleteShowStaffList(int16_t number) {
    DeleteOthersMultiple(kStaffListNameTag, uint16_t(number));
    for (const int16_t tag : kStaffListTags) DeleteOthersMultiple(tag, uint16_t(number));
}
bool ShowStaffList::SweepShowStaffList(int16_t& number) {
    eOtherKey key{kStaffListNameTag, uint16_t(number), kAfterLastInci};
    const bool found = key.SweepOthers(kStaffListNameTag) && int16_t(key.cmper) > 0;
    if (found) number = int16_t(key.cmper);
    return found;
}
bool ShowStaffList::ExistShowStaffList(int16_t number) {
    return ExistOther(kStaffListNameTag, uint16_t(number));
}

int16_t ShowStaffList::FindOrCreateStaffList(bool save) {
    for (int16_t other = 0; SweepShowStaffList(other);)
        if (Equivalant(*this, ShowStaffList(other, false))) return other;
    const int16_t free = NewShowStaffList();
    if (!free) return 0;
    if (name.empty()) name = GetDefaultStaffListName(free);

    const auto is_taken = [](const std::string& wanted) {
        for (int16_t other = 0; SweepShowStaffList(other);)
            if (!strcasecmp(ShowStaffList(other, true).name.c_str(), wanted.c_str())) return true;
        return false;
    };
    const std::string base = name;
    for (int n = 2; is_taken(name); ++n) {
        const std::string ending = '-' + std::to_string(n);
        name = base.substr(0, kLongestName - ending.size()) + ending;
    }
    if (!save) return 0;
    SaveShowStaffList(free);
    return free;
}

void ShowStaffList::SetListName(const char* text) { name.assign(text, strnlen(text, kLongestName)); }
void ShowStaffList::AddListElement(int16_t tag, int16_t value) {
    if (TMXLIST<int16_t>* staves = list(tag)) staves->AddItem(value);
}
bool ShowStaffList::RemoveStaff(int16_t staff) {
    bool found = false;
    for (const int16_t tag : kStaffListTags)
        for (int32_t i = list(tag)->count(); i-- > 0;)
            if ((*list(tag))[i] == staff) found |= list(tag)->DeleteItem(i);
    return found;
}
bool ShowStaffList::IsListEmpty() const {
    return !score.count() && !forced_score.count() && !parts.count() && !forced_parts.count();
}
int16_t ShowStaffList::IsListSingleStaff() const {
    const bool single = score.count() == 1 && parts.count() == 1 && !forced_score.count() &&
                        !forced_parts.count() && score[0] == parts[0] && score[0] > 0;
    return single ? score[0] : int16_t(0);
}
bool ShowStaffList::Equivalant(const ShowStaffList& a, const ShowStaffList& b) {
    return std::ranges::all_of(kStaffListTags,
                               [&](int16_t tag) { return std::ranges::equal(*a.list(tag), *b.list(tag)); });
}

bool ShowStaffList::SimpleSearchStaffList(int16_t staff, int16_t tag) const {
    const TMXLIST<int16_t>* staves = list(tag);
    return staves && staff != kTapTempoStaff && std::ranges::count(*staves, staff);
}
bool ShowStaffList::SearchStaffList(int16_t staff, int16_t tag, uint16_t staves, int16_t slot) const {
    return list(tag) && names_staff(*list(tag), staff, staves, slot);
}
bool ShowStaffList::SearchScorePartsStaffLists(int16_t staff, int16_t score_tag, int16_t parts_tag,
                                               uint16_t staves, int16_t slot) const {
    return SearchStaffList(staff, shows_as_in_parts() ? parts_tag : score_tag, staves, slot);
}

bool SearchStaffList(int16_t staff, int16_t number, int16_t tag, uint16_t staves, int16_t slot) {
    return is_staff_list_tag(tag) && names_staff(load_staves(tag, uint16_t(number)), staff, staves, slot);
}
bool SearchScorePartsStaffLists(int16_t number, int16_t staff, int16_t score_tag, int16_t parts_tag,
                                uint16_t staves, int16_t slot) {
    return SearchStaffList(staff, number, shows_as_in_parts() ? parts_tag : score_tag, staves, slot);
}

void ShowStaffList::MergeList(const ShowStaffList& other) {
    for (const int16_t tag : kStaffListTags) add_missing(*list(tag), *other.list(tag));
}

bool ShowStaffList::AdjustShowStaffList(uint16_t from, uint16_t to, int16_t first_slot) {
    bool replaced = false;
    for (const int16_t tag : kStaffListTags) replaced |= adjust(*list(tag), from, to, first_slot);
    return replaced;
}

void ShowStaffList::SetToAllStaves() {
    forced_score.SetSize(0);
    forced_parts.SetSize(0);
    score = parts = all_staves();
}
void ShowStaffList::SetToAllStaves(int16_t tag) {
    const bool of_score = tag == kScoreStaffListTag || tag == kForcedScoreStaffListTag;
    if (!list(tag)) return;
    *list(tag) = all_staves();
    // What is forced shows on ordinary staves too.
    add_missing(of_score ? score : parts, all_staves());
}

void ShowStaffList::PruneList(const TMXREGION& region, bool keep_inside) {
    const IULIST staves(region.start.list);
    const auto is_inside = [&](int16_t value) {
        if (value == SHOW_ON_TOP_STAFF) return region.start.slot == GetTopSlot(region.start.list);
        if (value == SHOW_ON_BOTTOM_STAFF) return is_last_slot(region.start.list, region.end.slot);
        const int16_t slot = staves.GetIUSlotFromInst(value, kStaffTrack);
        return slot && slot >= region.start.slot && slot <= region.end.slot;
    };
    for (const int16_t tag : kStaffListTags) {
        TMXLIST<int16_t>& old = *list(tag);
        TMXLIST<int16_t> kept;
        for (const int16_t value : std::ranges::count(old, SHOW_ON_ALL_STAVES) ? all_staves() : old)
            if (is_inside(value) == keep_inside) kept.AddItem(value);
        old = kept;
    }
}

bool ShowStaffList::HandleAllStaves() {
    const IULIST staves(kScoreStaves);
    for (const int16_t tag : kStaffListTags) {
        bool covers_all = staves.count() > 0;
        for (int16_t slot = 1; slot <= staves.count(); ++slot)
            covers_all &= SearchStaffList(staves.GetInstFromIUSlot(slot), tag, kScoreStaves, slot);
        if (!covers_all) continue;
        list(tag)->SetSize(0);
        list(tag)->AddItem(SHOW_ON_ALL_STAVES);
    }
    const auto is_all = [](const TMXLIST<int16_t>& one) {
        return one.count() == 1 && one[0] == SHOW_ON_ALL_STAVES;
    };
    return is_all(score) && is_all(parts) && !forced_score.count() && !forced_parts.count();
}
