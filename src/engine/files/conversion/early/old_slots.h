#pragma once

#include <cstdint>

// A staff in a list of staves, as documents had it until release 4.
inline constexpr int16_t kOldSlotTag = 184;
struct OldSlot {
    int16_t staff = 0;
    uint16_t group = 0;  // until release 3.6: the old group that it stands in
    int16_t reserved[2] = {};
    int16_t position = 0;  // OVPU, negative downwards
    uint16_t flags = 0;
};
static_assert(sizeof(OldSlot) == 12);

// What lay under the tag of staves until release 3.5. Today's record has the same values, in another order.
struct OldStaffAttributes {
    uint16_t clefs = 0;
    int16_t reserved[3] = {};
    uint16_t transposition = 0;
    uint16_t options = 0;  // StaffOption
};
static_assert(sizeof(OldStaffAttributes) == 12);
