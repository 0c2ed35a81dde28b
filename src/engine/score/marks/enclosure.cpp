#include "engine/score/marks/enclosure.h"

#include <iterator>

#include "engine/store/options/option_variables.h"
#include "engine/utility/files/byte_order.h"

void ENCLSPEC::ResetEnclosure() {
    constexpr int16_t kRectangle = 6;
    *this = {};
    lineWidth = int16_t(DefEnclosureWidth.value);
    SetEnclosureType(kRectangle);
}

void ENCLSPEC::SetEnclosureType(int16_t type) {
    // From type 1 on; a shape above the ellipse is the number of its corners.
    constexpr struct {
        int shape;
        EnclosureFlag proportions;
    } kTypes[] = {
        {kNoEnclosure, {}},
        {kEnclosedInRectangle, kEnclosureEqualSides},
        {kEnclosedInEllipse, kEnclosureEqualSides},
        {kEnclosedInEllipse, kEnclosureNotNarrow},
        {3, kEnclosureEqualSides},
        {kEnclosedInRectangle, kEnclosureNotNarrow},
        {5, kEnclosureEqualSides},
        {6, kEnclosureEqualSides},
        {7, kEnclosureEqualSides},
        {8, kEnclosureEqualSides},
    };
    flags &= uint16_t(~(kEnclosureNotNarrow | kEnclosureEqualSides));
    if (type < 1 || type > int(std::size(kTypes))) return;
    set_field<0, 4>(flags, kTypes[type - 1].shape);
    flags |= kTypes[type - 1].proportions;
}

void ENCLSPEC::ReverseBytes() { reverse_words(*this); }
