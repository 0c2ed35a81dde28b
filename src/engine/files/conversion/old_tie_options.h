#pragma once

#include <cstdint>

// How documents drew their ties until release 3.7. Distances are in OVPU.
struct TIE_GLOBALS_37 {
    int16_t height = 0;  // of both control points
    int16_t horzOffset = 0, vertOffset = 0;
    int16_t thickness = 0;
    int16_t startHorz = 0, startVert = 0;
    int16_t endHorz = 0, endVert = 0;
    int16_t startInset = 0, endInset = 0;
    int16_t startHeight = 0, leftThickness = 0;  // thicknesses are negative
    int16_t endHeight = 0, rightThickness = 0;
    int16_t reserved = 0;
    int16_t systemStartInset = 0;  // of the piece at a system's start
    int16_t reserved2 = 0;
};
static_assert(sizeof(TIE_GLOBALS_37) == 34);
