#pragma once

#include <cstdint>

// The accidentals that texts can show, in the order of the document's table.
enum TextAccidental : int16_t {
    kTextSharp = 0,
    kTextFlat = 1,
    kTextNatural = 2,
    kTextDoubleSharp = 3,
    kTextDoubleFlat = 4,
    kTextAccidentals = 5,
};

struct NewInsertSymInfo {
    int16_t beforeHigh = 0, beforeLow = 0;  // space before it, in thousandths of the point size
    int16_t afterHigh = 0, afterLow = 0;
    int16_t raise = 0;  // percent of the point size
    int16_t fontID = 0;
    int16_t sizePercent = 100;
    uint16_t effects = 0;
    int16_t character = 0;
    bool operator==(const NewInsertSymInfo&) const = default;
};
static_assert(sizeof(NewInsertSymInfo) == 18);

inline constexpr NewInsertSymInfo StdInsertSymInfo[kTextAccidentals] = {
    {0, 35, 0, 0, 34, 0, 100, 0, 35},  {0, 50, 0, 0, 19, 0, 100, 0, 98},  {0, 0, 0, 0, 34, 0, 100, 0, 110},
    {0, 40, 0, 0, 34, 0, 100, 0, 220}, {0, 60, 0, 0, 19, 0, 100, 0, 186},
};
