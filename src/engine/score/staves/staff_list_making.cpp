#include "engine/score/staves/staff_list_making.h"

#include <string>
#include <vector>

#include "engine/score/staves/staff_lists.h"
#include "engine/store/tables/others.h"

void CreateStaffList(std::span<const INST_SETTING> settings, int16_t number, std::string_view name) {
    ShowStaffList list;
    list.SetListName(std::string(name).c_str());
    for (const auto [staff, in_score, in_parts] : settings) {
        if (in_score != INST_SETTING::kNotShown) list.AddListElement(kScoreStaffListTag, staff);
        if (in_score == INST_SETTING::kForced) list.AddListElement(kForcedScoreStaffListTag, staff);
        if (in_parts != INST_SETTING::kNotShown) list.AddListElement(kPartsStaffListTag, staff);
        if (in_parts == INST_SETTING::kForced) list.AddListElement(kForcedPartsStaffListTag, staff);
    }
    list.SaveShowStaffList(number);
}

int16_t CreateStaffList(std::span<const int16_t> staves, std::string_view name) {
    std::vector<INST_SETTING> settings;
    for (const int16_t staff : staves) settings.push_back({staff});
    const int16_t number = ShowStaffList::NewShowStaffList();
    if (number) CreateStaffList(settings, number, name);
    return number;
}

void DeleteExistingStaffLists() {
    for (const int16_t tag : {kStaffListNameTag, kScoreStaffListTag, kPartsStaffListTag,
                              kForcedScoreStaffListTag, kForcedPartsStaffListTag})
        SweepDeleteOthers(tag);
}
