#pragma once

#include <cstdint>
#include <optional>

#include "engine/layout/pages/fitting.h"

// Asks how measures are to form systems, beginning with what was last confirmed and with this range; 0, 0
// stands for the whole score. Nothing after Cancel.
std::optional<MeasureFit> FitMusicDialog(int16_t first, int16_t last);
