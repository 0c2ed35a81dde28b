#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/records/fonts.h"
#include "engine/score/staves/staff_record.h"

struct STAFFSPEC;

// The names of staves and groups as a person reads and types them: UTF-8, without commands.

inline constexpr EFONTIDX kFontGroupNames = EFONTIDX(33), kFontShortGroupNames = EFONTIDX(39);

struct NameForm {
    bool full = true;        // else the abbreviated one
    bool or_default = true;  // for one that has none; else it is empty
};

// That of a hidden staff says so.
std::string GetStaffName(const STAFFSPEC& definition, IU_TRACK_TYPE track, NameForm form = {});
// With the styles that lie on it there; measure 0: with none.
std::string GetStaffName(int16_t staff, int16_t measure, IU_TRACK_TYPE track, NameForm form = {});
std::string GetStaffNameBySlot(uint16_t list, int16_t slot, NameForm form = {});

std::string GetGroupNameText(int16_t group, int16_t block, bool or_default);
// Empty when the list has no such group.
std::string GetGroupName(uint16_t list, int16_t group, NameForm form = {});
// The smallest group with a name that this staff belongs to, as a hand to its piano; 0 for none.
int16_t GetNamedGroupOf(uint16_t list, int16_t staff);

// A new text block in one of the document's fonts; 0 for an empty name. CreateStaffName stands in
// engine/score/asks.h.
uint16_t CreateStaffGroupName(std::string_view name, EFONTIDX font);
uint16_t CreateGroupName(std::string_view name, bool full);
