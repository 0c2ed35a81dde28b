#include "engine/graphics/contexts/pen.h"

#include <algorithm>

#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"

static float percent(EPEN_SCALE scale) {
    switch (scale) {
        case kPenWithFont:
            return GState::CurGState.font_scaling;
        case kPenWithDocument:
            return GState::CurGState.document_scaling;
        default:
            return 100;
    }
}

EHPEN MakeDevicePen(const EPEN& pen, float least) {
    const uint16_t output = GState::CurGState.output_state;
    const double dots_per_inch = HardContext().dots_per_inch_x;
    const double dots = dots_per_inch * percent(pen.scale) / 28800;  // for each OVPU
    EHPEN device{0, 0, pen.dash_gap};
    device.width = pen.width < 0 ? -pen.width : float(dots * pen.width);
    if (pen.width != 0 && !(output & kOutputPostScriptFile)) device.width = std::max(device.width, least);
    if (pen.dash_gap > 0) {
        // PostScript scales the pattern itself.
        const double dash_dots = output & kToPostScript ? dots_per_inch / 288 : dots;
        device.dash = float(dash_dots * pen.dash);
        device.dash_gap = float(dash_dots * pen.dash_gap);
        if (device.dash == 0) device.dash = 1;
        if (device.dash_gap == 0) device.dash_gap = 1;
    }
    return device;
}

SAVEPEN::SAVEPEN() : SAVEPEN(GetGraphicsContext()) {}
SAVEPEN::SAVEPEN(EGraphicsContext& context) : context_(context), saved_(context.pen) {}
SAVEPEN::~SAVEPEN() { context_.pen = saved_; }
