#include "engine/text/staff_names.h"

#include "engine/graphics/fonts/typed_text.h"
#include "engine/score/asks.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/staves/default_names.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/caret_text.h"
#include "engine/text/stored_texts.h"
#include "texts/304-messages.h"

namespace {

std::string text_of_block(int16_t number) {
    NEWTEXTBLOCK block;
    if (!number || !block.LoadNEWTEXTBLOCK(uint16_t(number))) return {};
    return GetAsciiText(block.GetTextTag(), block.rawText);
}

}  // namespace

std::string GetStaffName(const STAFFSPEC& definition, IU_TRACK_TYPE track, NameForm form) {
    std::string name = text_of_block(form.full ? definition.fullNameBlock : definition.abbrevNameBlock);
    if (name.empty() && form.or_default) name = GetDefaultStaffName(definition.staffNumber, track);
    if (!name.empty() && definition.has(kStaffIsHidden)) name += HardGetString(kHiddenStaffSuffix);
    return name;
}

std::string GetStaffName(int16_t staff, int16_t measure, IU_TRACK_TYPE track, NameForm form) {
    STAFFSPEC definition = measure ? STAFFSPEC(staff, measure, 0) : STAFFSPEC(staff);
    definition.staffNumber = staff;
    return GetStaffName(definition, track, form);
}

std::string GetStaffNameBySlot(uint16_t list, int16_t slot, NameForm form) {
    INSTUSED record;
    const int16_t staff = GetInstFromIUSlot(list, slot, kAnyTrack, &record);
    return staff ? GetStaffName(staff, 0, record.GetIUTrackType(), form) : std::string();
}

std::string GetGroupNameText(int16_t group, int16_t block, bool or_default) {
    const std::string name = text_of_block(block);
    return name.empty() && or_default ? GetDefaultGroupName(group) : name;
}

std::string GetGroupName(uint16_t list, int16_t group, NameForm form) {
    NEWGROUP record;
    if (!record.LoadNewGroup(list, group)) return {};
    return GetGroupNameText(group, form.full ? record.fullNameBlock : record.abbrevNameBlock,
                            form.or_default);
}

int16_t GetNamedGroupOf(uint16_t list, int16_t staff) {
    const int16_t slot = GetIUSlotFromInst(list, staff);
    int16_t smallest = 0, size = INT16_MAX;
    for (int16_t group = 0, first, last; NEWGROUP::SweepGroups(list, group);) {
        const bool holds_it =
            NEWGROUP(list, group).GetSlots(list, first, last) && first <= slot && slot <= last;
        if (!holds_it || last - first >= size || GetGroupName(list, group, {.or_default = false}).empty())
            continue;
        smallest = group;
        size = int16_t(last - first);
    }
    return smallest;
}

uint16_t CreateStaffGroupName(std::string_view name, EFONTIDX slot) {
    if (name.empty()) return 0;
    const ORVENAFONT font = OrvenaFonts[slot];
    const TypedText typed = StoreTypedText(name, font.id);
    return CreateTextBlock(
        MakeCaretText(typed.missing.empty() ? typed.runs : FitText(name, font.id), font.id), font);
}

uint16_t CreateStaffName(const char* name, bool full) {
    return CreateStaffGroupName(name ? name : "", full ? kFontStaffNames : kFontShortStaffNames);
}

uint16_t CreateGroupName(std::string_view name, bool full) {
    return CreateStaffGroupName(name, full ? kFontGroupNames : kFontShortGroupNames);
}
