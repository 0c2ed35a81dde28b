#pragma once

#include "engine/records/colors.h"
#include "engine/records/fonts.h"
#include "engine/records/units.h"

// All that a run of characters can be told about its looks.
struct TEXTSTYLE {
    ORVENAFONT font;
    ECOLOR color;
    int32_t tracking = 0;  // extra space after each character, in thousandths of an em
    OVPU baselineShift;    // raises the characters
    OVPU superscript;      // raises them too, and the line makes room for it
    int16_t twoByte = -1;  // whether the font has two-byte characters: 1, 0, or -1 while not known

    // twoByte follows from the font and takes no part.
    bool operator==(const TEXTSTYLE& b) const {
        return font == b.font && color == b.color && tracking == b.tracking &&
               baselineShift == b.baselineShift && superscript == b.superscript;
    }
};
