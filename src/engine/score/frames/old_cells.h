#pragma once

#include <cstdint>

#include "engine/score/frames/layers.h"

// Cells as older documents have them. They lie under the same tag and numbers.

struct GFHOLD_preR9v14 {
    int16_t clef = 0;
    uint16_t flags = 0;
    uint16_t frames[kLayers] = {};

    bool LoadGFHOLD(int16_t staff, int16_t measure);
    void SaveGFHOLD(int16_t staff, int16_t measure) const;
};
static_assert(sizeof(GFHOLD_preR9v14) == 12);

// One record, which names a second one when there is more than one layer.
struct GFHOLD_preR4b5 : GFHOLD_preR9v14 {
    uint16_t layerList = 0;

    bool LoadGFHOLD(int16_t staff, int16_t measure);
    void SaveGFHOLD(int16_t staff, int16_t measure) const;
};
