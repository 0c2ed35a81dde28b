#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/units.h"

struct TENTRY;

// An accidental that is to stand in front of the notes of its time.
struct AcciPosInfo {
    const TENTRY* entry = nullptr;
    int16_t note = 0;  // its index
    int16_t step = 0;
    OVPU y;
    bool manual = false;  // moved by hand
    int16_t column = -1;  // 0 stands nearest to the notes, -1 in none
};

struct ColumnRules {
    OVPU clearance;  // between two in one column
    int octave = 0;  // in steps: octaves go together into one column; 0: each goes alone
    bool skipsManual = false;
};

// Fills columns from the outside in, beginning with the highest accidental, and sorts by column.
void AssignColumns(std::vector<AcciPosInfo>& accidentals, const ColumnRules& rules);
