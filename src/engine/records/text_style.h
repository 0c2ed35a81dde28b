#pragma once

#include "engine/records/colors.h"
#include "engine/records/fonts.h"
#include "engine/records/units.h"

// Text without a colour of its own is drawn in that of its block.
inline constexpr ECOLOR kColorOfBlock{0, 0, 0, 0};

// All that a run of characters can be told about its looks.
struct TEXTSTYLE {
    ORVENAFONT font = {};
    ECOLOR color = kColorOfBlock;
    int32_t tracking = 0;     // extra space after each character, in thousandths of an em
    OVPU baselineShift = {};  // raises the characters
    OVPU superscript = {};    // raises them too, and the line makes room for it

    bool operator==(const TEXTSTYLE&) const = default;
};

// Thousandths of an em at a size in points.
constexpr OFIX EMsToOFIX(int32_t thousandths, int16_t size) {
    return OFIX(scaled(int64_t(thousandths) * 64, size, 250));
}
