#pragma once

#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/utility/scoped_value.h"

// Draws in black on the white paper of a dialog's item, from the canvas's origin, whatever the view was
// doing.
class PaperPaint {
public:
    explicit PaperPaint(platform::Canvas& canvas, float percent = 100)
        : state_(GState::CurGState, GState()), paint_(canvas, percent) {
        SetTrueOrvenaColor(ECOLOR_BLACK);
    }

private:
    StValue<GState> state_;
    SAVECOLOR color_;
    PaintScope paint_;
};
