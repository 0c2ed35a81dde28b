#include "app/editing/staves/staff_changes.h"

#include <vector>

#include "app/editing/measures/key_change.h"
#include "engine/layout/pages/name_room.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/asks.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/store/undo/edits.h"
#include "platform/texts.h"
#include "texts/1100-staff-attributes.h"

namespace {

void rename(int16_t& block, const std::optional<std::string>& name, bool full) {
    if (!name) return;
    if (block) DeleteTextBlock(uint16_t(block));
    block = int16_t(CreateStaffName(name->c_str(), full));
}

// From measure 1 on.
std::vector<uint16_t> keys_of(int16_t staff) {
    std::vector<uint16_t> keys;
    for (int16_t measure = 1; measure <= CountMeasures(); ++measure)
        keys.push_back(GetKeySig(staff, measure));
    return keys;
}

}  // namespace

bool ChangeStaff(STAFFSPEC staff, const StaffNames& names) {
    const int16_t number = staff.staffNumber;
    const bool other_keys = staff.ignores_keys() != STAFFSPEC(number).ignores_keys();
    const bool only_renamed = staff == STAFFSPEC_BASE(STAFFSPEC(number));
    Edit edit(kUndoStaffAttributes);
    const NameRoom room;
    rename(staff.fullNameBlock, names.full, true);
    rename(staff.abbrevNameBlock, names.abbreviated, false);
    const std::vector<uint16_t> before = other_keys ? keys_of(number) : std::vector<uint16_t>();
    staff.SaveStaffSpec(number);
    if (other_keys) {
        const std::vector<uint16_t> after = keys_of(number);
        for (size_t i = 0; i < after.size(); ++i) HoldPitches(number, int16_t(i + 1), before[i], after[i]);
    }
    if (!only_renamed) ApplyAutomaticSpacing(1, CountMeasures(), number);
    if (names.full || names.abbreviated) room.follow();
    if (RecalcGlobals.autoUpdate) Force_UpdateLayout(false);
    return edit.end();
}
