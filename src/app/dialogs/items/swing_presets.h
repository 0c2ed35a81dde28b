#pragma once

#include <cstdint>
#include <iterator>

// The entries of a popup of swing, from 1: none, light, standard, heavy, dotted.

inline constexpr int16_t kSwingPresets[] = {0, 768, 1024, 1280, 1536};

constexpr int16_t PopupIndexToSwing(int16_t entry) {
    return entry >= 1 && entry <= std::ssize(kSwingPresets) ? kSwingPresets[entry - 1] : int16_t(0);
}

// The first for an amount that none has.
constexpr int16_t SwingToPopupIndex(int16_t swing) {
    int16_t entry = std::ssize(kSwingPresets);
    while (entry > 1 && PopupIndexToSwing(entry) != swing) --entry;
    return entry;
}
