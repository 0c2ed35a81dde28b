#pragma once

#include <cstdint>

#include "engine/libraries/definitions/pass_status.h"

// Passes that delete what nothing in the document uses, in the order in which one leaves work for the next.
// The score is current. What was deleted before a stop stays so.
struct REMOVE_STUFF {
    struct Counts {
        int32_t examined = 0, deleted = 0;
    };

    explicit REMOVE_STUFF(PassStatus& status) : status(status) {}

    PassStatus& status;
    Counts staves, cells, frames, entries, smart_shapes, fonts;

    // With their music and all else that names them.
    OD_STAT DeleteUnusedStaves(int16_t spared = 0);
    // Of such staves, and of measures that the score lacks.
    OD_STAT DeleteUnusedGFHOLD();
    OD_STAT DeleteUnusedFrames();
    OD_STAT DeleteUnusedEntries();
    // Those whose staff is gone, and marks whose shape is.
    OD_STAT DeleteUnusedSmartShapes();
};

// Whether the score, one of its staff sets or a linked part shows the staff.
bool MatchAnyIU(int16_t staff);

// Also those that equal an earlier one. The fonts that the program itself writes in stay.
OD_STAT StripUnusedFonts(REMOVE_STUFF* context = nullptr);
