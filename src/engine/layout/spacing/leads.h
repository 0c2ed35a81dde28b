#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/records/rectangles.h"
#include "engine/score/time/time_signature.h"

class CellPass;
struct MEASUREPASS;
struct SSYSINFO;

// The lead of a measure is what stands before its own width: the ink of the barline, clef, key, metre,
// forward repeat. It has the same width on all staves and is never stretched. A system's tail is its last
// barline and the changes that it announces. Both are at the scale of the system.

enum LeadPlace : uint8_t {
    kLeadInside,
    kLeadAtStart,    // of a system
    kLeadContinued,  // the second piece of a split measure
    kLeadAnnounced,  // in the tail of the system before
};
LeadPlace lead_place(const MEASUREPASS& pass);

// What one staff shows there.
struct StaffSigns {
    int16_t slot = 0;
    int16_t clef = 0;
    int16_t clefPercent = 0;  // 0: the clef isn't shown
    std::optional<uint16_t> key, cancelledKey;
    std::optional<TIMESIG> metre;
    OVPU clefX, keyX, metreX;  // from the left edge of the barline
    ERECT keyRect, metreRect;  // from those places and the reference position; all 0 without ink
};

struct Lead {
    std::vector<StaffSigns> staves;  // those that show something, from the top
    std::optional<OVPU> repeatX;     // of a forward repeat bar that isn't the barline before the measure
    OVPU repeatWidth;                // what a forward repeat adds
    OVPU width;
    int16_t announcedMeasure = -1;  // of a tail

    const StaffSigns* of_slot(int16_t slot) const;
};

Lead MeasureLead(const SSYSINFO& system, int16_t measure, LeadPlace place);
Lead MeasureTail(const SSYSINFO& system, int16_t next_measure);
inline OVPU GetLeadWidth(const SSYSINFO& system, int16_t measure, LeadPlace place) {
    return MeasureLead(system, measure, place).width;
}
inline OVPU GetTailWidth(const SSYSINFO& system, int16_t next_measure) {
    return MeasureTail(system, next_measure).width;
}
// Whether some staff shows another key or metre there, inside a system. The clef and key of one that comes
// back count only when all do.
bool ShowsChanges(const SSYSINFO& system, int16_t measure);

// Draws and files those of one staff. `barline_x` is at the scale of the system.
void DrawSigns(const CellPass& cell, const Lead& lead, OVPU barline_x);
