#pragma once

#include "engine/records/callbacks.h"
#include "engine/reports/drawing_state.h"

// What is drawn next, for whoever has set OrvenaCallBacks.progress.
enum DrawingStage : int16_t {
    kStageNoteheads = 1,
    kStageBeams = 2,
    kStageStems = 3,
    kStageAccidentals = 4,
    kStageArticulations = 7,  // and expressions
    kStageLyrics = 9,
};

inline void tell_progress(DrawingStage stage, const ORVENASTATE& state) {
    if (OrvenaCallBacks.progress)
        OrvenaCallBacks.progress(stage, state.page, state.system, state.staff, state.measure);
}
