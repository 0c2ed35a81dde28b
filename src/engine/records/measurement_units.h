#pragma once

#include <cstdint>

// The units in which a person reads and types lengths.
enum EUNIT : int16_t {
    kUserUnit = 0,  // whichever the person has chosen
    kUnitOVPUs = 1,
    kUnitInches = 2,
    kUnitCentimeters = 3,
    kUnitPoints = 4,
    kUnitPicas = 5,  // written as picas and points: 1p6
    kUnitSpaces = 6,
    kUnitEighthInches = 7,
};
