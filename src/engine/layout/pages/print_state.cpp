#include "engine/layout/pages/print_state.h"

#include "engine/graphics/contexts/canvas_context.h"
#include "engine/records/drawing.h"

TmxOrvenaPrintState::TmxOrvenaPrintState(uint16_t output, int16_t dots_per_inch, bool in_color)
    : state_(GState::CurGState),
      dots_x_(HardContext().dots_per_inch_x),
      dots_y_(HardContext().dots_per_inch_y),
      colored_(GetUseOrvenaColoring()),
      draw_flags_(std::exchange(DrawFlags, UINT16_MAX)) {
    HardContext().dots_per_inch_x = HardContext().dots_per_inch_y = dots_per_inch;
    GState::CurGState.SetOutputState(output);
    GState::CurGState.SetDeviceUpperLeft(0, 0);
    SetUseOrvenaColoring(in_color);
    SetTrueOrvenaColor(ECOLOR_BLACK);
}

TmxOrvenaPrintState::~TmxOrvenaPrintState() {
    DrawFlags = draw_flags_;
    SetUseOrvenaColoring(colored_);
    HardContext().dots_per_inch_x = dots_x_, HardContext().dots_per_inch_y = dots_y_;
    GState::CurGState = state_;
}
