#include "engine/graphics/contexts/gstate.h"

#include <algorithm>

#include "engine/graphics/asks.h"
#include "engine/graphics/contexts/canvas_context.h"

GState GState::CurGState;

GState::GState() { SetOutputState(kOutputScreen); }

EGraphicsContext& GetGraphicsContext() { return *GState::CurGState.context; }

EGraphicsContext& GState::SetOutputState(uint16_t kind) {
    const bool postscript = kind & kToPostScript;
    output_state = kind & kOutputKindBits;
    switch (output_state) {
        case kOutputNone:
            break;
        case kOutputScreen:
        case kOutputLayout:
        case kOutputMeasuring:
        case kOutputPreview:
            output_state |= kNeverPostScript;
            break;
        case kOutputPrinting:
        case kOutputSpacing:
            output_state |= postscript ? kToPostScript : kNeverPostScript;
            break;
        case kOutputPostScriptFile:
        case kOutputPlacedEPS:
        case kOutputPostScript:
        case 0x8000:
            output_state |= kToPostScript;
            break;
    }
    if (!(output_state & kToPostScript)) output_state |= kToDevice;
    context = output_state & kToPostScript ? &PScontext() : &HardContext();
    return *context;
}

void GState::SetHardConversionRatios(double dots_per_inch_x, double dots_per_inch_y) {
    x_ = ratios(dots_per_inch_x);
    y_ = ratios(dots_per_inch_y);
}

// Each factor is the one before times 64, in float: stored positions depend on the last bit.
GState::Ratios GState::ratios(double dots_per_inch) {
    Ratios r;
    r.ofix_to_hard = float(dots_per_inch / 18432.0);
    r.ovpu_to_hard = r.ofix_to_hard * 64;
    const float hfix_to_ovpu = dots_per_inch == 0 ? 0 : float(288.0 / (dots_per_inch * 64.0));
    r.hard_to_ovpu = hfix_to_ovpu * 64;
    r.hard_to_ofix = r.hard_to_ovpu * 64;
    return r;
}

void GState::SetOrvenaScaling(int32_t hundredths, bool force) {
    const float percent = float(hundredths) / 100;
    if (percent == 0 || (!force && percent == document_scaling)) return;
    document_scaling = percent;
    SetOrvenaScaling_Float(percent, percent, force);
}

void GState::SetOrvenaScaling(int32_t x, int32_t y, bool force) {
    SetOrvenaScaling_Float(float(x) / 100, float(y) / 100, force);
}

void GState::SetOrvenaScalingRelative_Float(float percent) {
    const float scaling = float(double(percent) * document_scaling / 100);
    if (scaling == 0 || scaling == document_scaling) return;
    document_scaling = scaling;
    SetOrvenaScaling_Float(scaling, scaling, false);
}

void GState::SetOrvenaScaling_Float(float x, float y, bool force) {
    if (!force && x == horizontal_scaling && y == vertical_scaling) return;
    const EGraphicsContextHard& device = HardContext();
    const auto dots = [](double dots_per_inch, float percent) {
        return percent < 0 ? 288 : dots_per_inch * percent / 100;
    };
    SetHardConversionRatios(dots(device.dots_per_inch_x, x), dots(device.dots_per_inch_y, y));
    horizontal_scaling = x;
    vertical_scaling = y;
}

void GState::SetFontScaling_Float(float percent, bool force) {
    if (!(percent > 0) || (!force && percent == font_scaling)) return;
    font_scaling = percent;
    ACTIVEFONT& font = context->font;
    if (font.requested().size != 0) font.SetFont(font.requested());
}

void GState::ResetOrvenaScaling(float percent) {
    if (percent != 0) {
        document_scaling = percent;
        SetOrvenaScaling_Float(percent, percent, true);
    }
    SetFontScaling_Float(percent, true);
}

void GState::ResetGState(float percent) {
    context->ResetGraphicsContext();
    ResetOrvenaScaling(percent);
}

int32_t GState::SetHorzStretchPercent(int32_t hundredths) {
    const int32_t before = int32_t(horizontal_stretch);
    horizontal_stretch = float(hundredths) / 100;
    return before;
}

// The band holds OVPU at the document scaling, so the range is scaled before it is compared.
static OVPU in_band_units(const GState& state, float v) {
    return OVPU(double(v) * rounded(100 * state.document_scaling) / 10000);
}

GState::ClipAnswer GState::IsInVertClip(EFLOAT a, EFLOAT b) const {
    if (!clip_band.on) return kInBand;
    if (in_band_units(*this, std::max<float>(a, b)) < clip_band.bottom) return kBelow;
    if (in_band_units(*this, std::min<float>(a, b)) > clip_band.top) return kAbove;
    return kInBand;
}

GState::ClipAnswer GState::IsInHorzClip(EFLOAT a, EFLOAT b) const {
    if (!clip_band.on) return kInBand;
    if (in_band_units(*this, std::min<float>(a, b)) > clip_band.right) return kRightOf;
    if (in_band_units(*this, std::max<float>(a, b)) < clip_band.left) return kLeftOf;
    return kInBand;
}

double ScaleValueDoubleRound(double value, double numerator, double denominator) {
    return rounded(value * numerator / denominator);
}
