#pragma once

#include "engine/records/bits.h"
#include "engine/records/fonts.h"

// A font in one word of a record: the id in the low byte, the size in the high one.

inline ORVENAFONT unpack_font(uint16_t word, int effects) {
    return {int16_t(get_field<0, 8>(word)), int16_t(get_field<8, 8>(word)), uint16_t(effects)};
}
// False, and nothing changes, when the font has no room there.
inline bool pack_font(const ORVENAFONT& font, uint16_t& word) {
    if (font.id < 0 || font.id > 0xFF || font.size < 0 || font.size > 0xFF) return false;
    word = uint16_t(font.id | font.size << 8);
    return true;
}
