#pragma once

#include <cstdint>

// A measure in documents to release 4: today's record begins with it.
struct OLDMSPEC {
    int16_t width = 0;
    uint16_t key = 0;
    uint16_t beats = 0;  // or the number of a composite list, as the flags say
    uint16_t beatDur = 0;
    uint16_t flags1 = 0;
    uint16_t flags2 = 0;
};
static_assert(sizeof(OLDMSPEC) == 12);

// A metre that a measure shows in place of its own lay under this tag and the measure's number.
inline constexpr int16_t kShownMetreTag = 130;

// Both leave the rest of the record alone. False for a missing measure.
bool LoadOLDMSPEC(int16_t measure, OLDMSPEC& out);
bool SaveOLDMSPEC(int16_t measure, const OLDMSPEC& record);
