#pragma once

#include <cstdint>
#include <optional>

#include "app/tools/simple_entry/caret.h"
#include "engine/reports/cell.h"

class EditedEntry;

// Where in the music the mouse aims: the ghost shows it, a click enters there.
struct MouseTarget {
    IMTRACKER cell;
    EHPOINT point;     // in the view
    OVPU x;            // in the cell's own units
    int position = 0;  // half spaces upwards from the top line of five; on tablature always that of a line

    // Of one layer; 0: none.
    int16_t layer = 0;
    int32_t entry = 0;      // in whose column it lies
    int32_t following = 0;  // the first one to its right
    int16_t note = 0;       // the id of the entry's note that lies under the mouse

    // Of a note that is entered there at this time of the measure.
    WrittenPitch PitchAt(ODU time) const {
        return PitchAtStaffPos(cell.staff, cell.measure, time, -position);
    }
};

// On the staff nearest to a place in the view, if ledger lines could reach there.
std::optional<MouseTarget> FindMouseTarget(EHPOINT point);

// The height of a place in the view, in the cell's units; held where ledger lines end.
OVPU HeightWithinReach(const IMTRACKER& cell, EHPOINT point);

// The index of the entry's note on the target's line or space, else of the one under the mouse; else -1.
int16_t NoteAimedAt(const EditedEntry& entry, const MouseTarget& target);
