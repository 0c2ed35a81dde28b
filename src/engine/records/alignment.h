#pragma once

#include <cstdint>

// The lines inside a text.
enum JUSTIFY : int32_t {
    kJustifyLeft = 0,
    kJustifyRight = 1,
    kJustifyCentre = 2,
    kJustifyFull = 3,  // lines that end a paragraph stay left
    kJustifyFullAlways = 4,
};

// Which edge of a whole text stands at its place.
enum HRZALIGN : int32_t { kAlignLeft = 0, kAlignRight = 1, kAlignCentre = 2 };
enum VRTALIGN : int32_t { kAlignTop = 0, kAlignBottom = 1, kAlignMiddle = 2 };
