#include "engine/graphics/contexts/scaling.h"

#include "engine/graphics/contexts/gstate.h"

static GState& state() { return GState::CurGState; }

static void set_document_scaling(float percent) {
    if (percent == 0 || percent == state().document_scaling) return;
    state().document_scaling = percent;
    state().SetOrvenaScaling_Float(percent, percent, false);
}

void EScaleValues::GetScaling() {
    horizontal = state().horizontal_scaling;
    vertical = state().vertical_scaling;
    document = state().document_scaling;
    font = state().font_scaling;
    view = state().view_scaling;
}

bool EScaleValues::SetScaling() const {
    if (horizontal == 0 || vertical == 0 || document == 0 || font == 0 || view == 0) return false;
    set_document_scaling(document);
    state().SetFontScaling_Float(font, false);
    state().SetOrvenaScaling_Float(horizontal, vertical, false);
    state().view_scaling = view;
    return true;
}

bool EScaleValues::SetScaling(float percent) const {
    if (percent == 0) return false;
    set_document_scaling(percent);
    state().SetFontScaling_Float(percent, false);
    state().view_scaling = view;
    return true;
}

OFIX ScaledWithFonts(OFIX length) {
    if (state().font_scaling == state().document_scaling) return length;
    const int32_t document = rounded(100 * state().document_scaling);
    return document == 0 ? length : scaled(length, rounded(100 * state().font_scaling), document);
}

GrafGlobals::GrafGlobals()
    : document_scaling_(state().document_scaling),
      font_scaling_(state().font_scaling),
      page_top_(state().page_top),
      device_left_(state().device_left),
      device_top_(state().device_top),
      music_left_(state().music_left) {
    state().music_left = 0;
    state().SetDeviceUpperLeft(0, 0);
    state().SetPageTop(0);
}

GrafGlobals::~GrafGlobals() {
    set_document_scaling(document_scaling_);
    state().SetFontScaling_Float(font_scaling_, false);
    state().SetDeviceUpperLeft(device_left_, device_top_);
    state().SetPageTop(page_top_);
    state().music_left = music_left_;
}

MeasureScope::MeasureScope() : before_(state().bounds_only) { state().bounds_only = true; }
MeasureScope::~MeasureScope() { state().bounds_only = before_; }
