#pragma once

#include <cstdint>
#include <span>
#include <string_view>

// Whole staff lists (staff_lists.h) are made and deleted. An empty name gives way to the default one.

// What a list says of one staff.
struct INST_SETTING {
    enum Shown : uint8_t { kNotShown = 0, kShown = 1, kForced = 2 };

    int16_t staff = 0;
    Shown inScore = kShown, inParts = kShown;
};
// Replaces the list of this number.
void CreateStaffList(std::span<const INST_SETTING> settings, int16_t number, std::string_view name);
// A new one that shows things on these staves, in score and parts; its number, 0 when none is free.
int16_t CreateStaffList(std::span<const int16_t> staves, std::string_view name);

void DeleteExistingStaffLists();
