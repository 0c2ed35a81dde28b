#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/records/units.h"
#include "engine/score/measures/repeats.h"
#include "engine/score/measures/text_repeats.h"

class CellPass;
struct MEASUREPASS;
struct SSYSINFO;

// What repeat bars add to the left and the right of a measure's own width: brackets count from there.
struct RepeatWidths {
    OVPU front, back;
};
RepeatWidths GetRepeatWidths(const SSYSINFO& system, const MEASUREPASS& pass);

// The brackets and text repeats of a measure, for all its staves.
struct MeasureRepeats {
    RepeatWidths widths;
    std::optional<RepeatEndingStart> ending;  // that lies over the measure
    int16_t endingMeasure = 0;                // where it starts
    bool goesOn = false;                      // in the next measure
    std::optional<RepeatBack> closing;        // its bracket ends here
    struct Text {
        int16_t measure, index;  // a long rest shows those of all its measures
        TextRepeatAssign assignment;
        TextRepeatDef definition;
    };
    std::vector<Text> texts;
};
MeasureRepeats FindRepeats(const SSYSINFO& system, const MEASUREPASS& pass);

// Of the line of an ending that lies over the cell.
std::optional<OVPU> GetEndingHeight(const CellPass& cell);

// Draws and files those that the staff shows.
void DrawRepeats(const CellPass& cell, const MeasureRepeats& repeats);
