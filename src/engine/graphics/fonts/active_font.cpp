#include "engine/graphics/fonts/active_font.h"

#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_annotation.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/store/options/option_variables.h"

float ScaleFontSize(int16_t size, bool absolute) {
    const GState& s = GState::CurGState;
    return size * (absolute ? s.view_scaling : s.font_scaling) / 100;
}

void ACTIVEFONT::SetFont(const ORVENAFONT& font) {
    RequestFont({font, ScaleFontSize(font.size, font.effects & kFontAbsolute)});
}

void ACTIVEFONT::SetFont(EFONTIDX font) { SetFont(OrvenaFonts[font]); }
void ACTIVEFONT::ResetFont() { SetFont(kFontMusic); }

void ACTIVEFONT::RequestFont(const REALFONT& font) {
    requested_ = font;
    real_ = nullptr;
}

bool ACTIVEFONT::shows() const {
    return !(requested_.font.effects & kFontHidden) || GState::CurGState.IsScreen();
}

const CFontMetrics& ACTIVEFONT::RealizeFont() const {
    if (!real_) real_ = &MetricsOf(requested_.font);
    return *real_;
}

float ACTIVEFONT::dots() const { return requested_.points * HardContext().dots_per_inch_y / 72; }

ACTIVEFONT::Metrics ACTIVEFONT::metrics() const {
    const CFontMetrics& font = RealizeFont();
    const GState& s = GState::CurGState;
    return {s.HFLOATtoEFLOAT_Y(font.ascent(dots())), s.HFLOATtoEFLOAT_Y(font.descent(dots())),
            s.HFLOATtoEFLOAT_Y(font.leading(dots()))};
}

float ACTIVEFONT::CharWidth(uint16_t character) const {
    return character == 0 ? 0
                          : GState::CurGState.HFLOATtoEFLOAT_X(RealizeFont().GetCharWidth(character, dots()));
}

EFRECT ACTIVEFONT::CharBox(uint16_t character) const {
    const GState& s = GState::CurGState;
    const EFRECT box = GetCharBox(RealizeFont(), character, dots());
    return EFRECT(s.HFLOATtoEFLOAT_X(box.left), s.HFLOATtoEFLOAT_Y(box.top), s.HFLOATtoEFLOAT_X(box.right),
                  s.HFLOATtoEFLOAT_Y(box.bottom));
}

void setfont(EFONTIDX font) { GetGraphicsContext().font.SetFont(font); }
void setfont(const ORVENAFONT& font) { GetGraphicsContext().font.SetFont(font); }
void setfont(int16_t id, int16_t size, uint16_t effects) {
    GetGraphicsContext().font.SetFont(id, size, effects);
}

SAVEFONT::SAVEFONT() : font_(GetGraphicsContext().font), saved_(font_.requested()) {}

SAVEFONT::~SAVEFONT() {
    if (saved_.size != 0) {
        font_.SetFont(saved_);
    } else {
        font_.ClearFont();
    }
}

StFontState::StFontState(int16_t id, int16_t size) {
    GetGraphicsContext().font.RequestFont({{id, size, kFontAbsolute}, float(size)});
}
