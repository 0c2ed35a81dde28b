#pragma once

#include <cstdint>
#include <utility>

#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/pen.h"

// Dots per inch. Whatever printers list, they all take pages of this resolution.
inline constexpr int16_t kPrintResolution = 1200;

// The engine draws for paper, or for another OutputState without a screen, while it lives. That is one page
// at a time, since windows paint between them.
class TmxOrvenaPrintState {
public:
    TmxOrvenaPrintState(uint16_t output, int16_t dots_per_inch, bool in_color);
    ~TmxOrvenaPrintState();
    TmxOrvenaPrintState(const TmxOrvenaPrintState&) = delete;
    TmxOrvenaPrintState& operator=(const TmxOrvenaPrintState&) = delete;

private:
    const SAVEPEN pen_;
    const SAVECOLOR color_;
    const GState state_;
    const int32_t dots_x_, dots_y_;
    const bool colored_;
    const uint16_t draw_flags_;
};
