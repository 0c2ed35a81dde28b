#pragma once

#include <cstdint>

#include "engine/records/units.h"

// Measures from `measure` to endMeasure - 1 form one system, however tight.
struct FREEZMEAS {
    int16_t endMeasure = 0;
    int16_t locked = 1;  // 0: only until everything is laid out anew
    int16_t reserved[4] = {};
    int16_t measure = 0;  // in memory only

    FREEZMEAS() = default;
    explicit FREEZMEAS(int16_t measure);
    bool Load(int16_t measure);
    void Save(int16_t measure, bool lock = true);
    static bool Delete(int16_t measure);
    static bool Sweep(int16_t& measure, bool forward = true);
};

// Deletes all that begin in this range.
void KillFrozenMeasures(int16_t first, int16_t last);

// A measure that is cut between two systems belongs to the second one: the first one shows the beginning as
// an extra piece. Places are in the measure's own width, front separation included.
struct FROZENSPLIT {
    int16_t firstMeasure = 0;  // begins at the end of this system; 0 = none
    int16_t firstPosition = 0;
    int16_t secondMeasure = 0;  // goes on at the start of this system; 0 = none
    int16_t splitPosition = 0;  // from here
    int16_t splitLength = 0;
    int16_t reserved = 0;

    bool LoadFROZENSPLIT(int16_t system);  // false when the system shows no piece
    void SaveFROZENSPLIT(int16_t system) const;
    static bool Delete(int16_t system);
    bool operator==(const FROZENSPLIT&) const = default;
};
static_assert(sizeof(FROZENSPLIT) == 12);
