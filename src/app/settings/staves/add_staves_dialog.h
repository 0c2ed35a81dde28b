#pragma once

#include <cstdint>

#include "engine/records/units.h"

inline constexpr int kMostStaves = 8;  // that a person can give a score in this edition

struct NewStavesAnswer {
    int16_t count = 1;
    OVPU separation;  // negative
};
// Asks how many staves come into a list, and how far apart. Count 0: it was cancelled.
NewStavesAnswer AddStavesDialog(uint16_t list);
