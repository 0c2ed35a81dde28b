#pragma once

#include <cstdint>

#include "engine/score/marks/chords.h"

// Root and bass of a chord as releases before 3.6 have them: their highest four bits meant something else.

constexpr void ConvertCHRDSPEC_3_6(uint16_t& root, uint16_t& bass) {
    constexpr uint16_t kStays = 0x0FFF;
    root = uint16_t((root & kStays) | kChordShowsSuffix);
    bass &= kStays;
}

// The two numbers under which a learned chord lies.
constexpr void ConvertLearnedChordCmpers_3_6(uint16_t& root, uint16_t& bass) {
    root &= 0x0F1F;
    bass &= 0x0F5F;
}
