#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "engine/score/frames/layers.h"

struct TMXREGION;

struct LayerSwap {
    std::array<std::optional<int16_t>, kLayers>
        targets{};     // where each layer goes; of two to one the later wins
    bool move = true;  // else they are copied
};

// In whole measures.
void swap_LAYERS(const TMXREGION& region, const LayerSwap& swap);
// Whether that would write over any music.
bool LayerSwapDeletesMusic(const TMXREGION& region, const LayerSwap& swap);
