#pragma once

#include <cstdint>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "engine/records/smart_shapes.h"

class EGraphicsPath;
struct TENTRY;

// A smart shape that was drawn, with the points where its handles go.
struct DrawnSmartShape {
    uint16_t shape = 0;
    int16_t staff = 0, system = 0;
    uint16_t centre = 0;  // which of its pieces
    SMARTDIR direction = kShapeAutomatic;
    int32_t startEntry = 0;  // of word extensions
    const EPOINT* points = nullptr;
    int16_t count = 0;
    int32_t marker = 0;  // in the display list
};

// Tools set these for as long as they want to be told what is drawn; null otherwise.
struct OrvenaCallBackTable {
    void (*progress)(int16_t stage, int16_t page, int16_t system, int16_t staff, int16_t measure) = nullptr;
    void (*entryDrawn)(int32_t entry, const EBOUNDRECT& notes, const EBOUNDRECT& stem, bool up,
                       const EBOUNDRECT& second_stem) = nullptr;
    // A broken beam: the level as a duration, and whether the user chose its direction.
    void (*stubDrawn)(const TENTRY& entry, int16_t level, bool chosen, OFIX x, bool right) = nullptr;
    void (*smartShapeDrawn)(const DrawnSmartShape& shape) = nullptr;
    void (*shapeDrawn)(int16_t staff, const EGraphicsPath& path) = nullptr;

    // While a path is walked: each character, and each point that is reached.
    void (*pathCharacter)(int32_t instruction, OVPU left, OVPU top, OVPU right, OVPU bottom) = nullptr;
    void (*pathPoint)(const EGraphicsPath& path, int32_t object, int32_t instruction, int16_t point, OVPU x,
                      OVPU y, int16_t horz_scale, int16_t vert_scale, double rotation) = nullptr;

    // Playback: at each beat; how many count-off beats are left. And whether to stop.
    int16_t (*beat)(int32_t milliseconds, int32_t duration, int16_t number) = nullptr;
    bool (*stopsPlaying)() = nullptr;
};
inline OrvenaCallBackTable OrvenaCallBacks;
