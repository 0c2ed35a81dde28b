#pragma once

#include <cstdint>

#include "engine/records/alignment.h"

// NamePosData::nameFlags and DEFGROUPPOS::nameFlags, beside justification (bits 0-2) and alignment (3-4).
inline constexpr uint16_t kNameExpandsSingleWord = 0x0020;
inline constexpr uint16_t kNameHasOwnPosition = 0x0040;  // of a staff name: else the document's counts

// Where the names of staves stand: offsets from the left end of the system at the staff's reference line, in
// OVPU, up and to the right positive.
struct NamePosData {
    int16_t horzOffset = 0, vertOffset = 0;
    int16_t reserved[3] = {};
    uint16_t nameFlags = kNameExpandsSingleWord;
    bool operator==(const NamePosData&) const = default;
};
static_assert(sizeof(NamePosData) == 12);

// The same for the names of staff groups.
struct DEFGROUPPOS {
    int16_t horzOffset = 0, vertOffset = 0;
    uint16_t nameFlags = kNameExpandsSingleWord;
    bool operator==(const DEFGROUPPOS&) const = default;
};
static_assert(sizeof(DEFGROUPPOS) == 6);

constexpr uint16_t name_flags(JUSTIFY justification, HRZALIGN alignment) {
    return uint16_t(justification | alignment << 3 | kNameExpandsSingleWord);
}

// Right-justified, with their right edge at the offset.
inline constexpr NamePosData kStdStaffNamePosition{-72, -22, {}, name_flags(kJustifyRight, kAlignRight)};
inline constexpr DEFGROUPPOS kStdGroupNamePosition{-72, 0, name_flags(kJustifyRight, kAlignRight)};
