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
    const double dots = HardContext().dots_per_inch_x * double(percent(pen.scale)) / 28800;  // for each OVPU
    EHPEN device{0, 0, pen.dash_gap};
    device.width = pen.width < 0 ? -pen.width : float(dots * pen.width);
    if (pen.width != 0) device.width = std::max(device.width, least);
    if (pen.dash_gap > 0) {
        device.dash = float(dots * pen.dash);
        device.dash_gap = float(dots * pen.dash_gap);
        if (device.dash == 0) device.dash = 1;
        if (device.dash_gap == 0) device.dash_gap = 1;
    }
    return device;
}

std::vector<double> EHPEN::dashes() const {
    if (dash_gap == kPenDotted) return {1, 1};
    if (dash_gap > 0) return {dash, dash_gap};
    return {};
}

SAVEPEN::SAVEPEN() : SAVEPEN(GetGraphicsContext()) {}
SAVEPEN::SAVEPEN(EGraphicsContext& context) : context_(context), saved_(context.pen) {}
SAVEPEN::~SAVEPEN() { context_.pen = saved_; }
