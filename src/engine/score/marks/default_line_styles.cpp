#include "engine/score/marks/default_line_styles.h"

#include "engine/score/marks/line_styles.h"
#include "engine/store/options/option_variables.h"

namespace {

SSLINESTYLE solid_line() {
    constexpr OFIX kWidth = 224;
    SSLINESTYLE style;
    style.set_solid(kWidth);
    return style;
}

}  // namespace

void MakeDefaultSSLineStyles() {
    constexpr uint16_t kGlissando = 1, kSlide = 2;
    if (SSLINESTYLE::Exist(kGlissando)) return;
    constexpr int32_t kWaveRepeat = -88;
    SSLINESTYLE wavy;
    wavy.set_characters({uint16_t(MusicSymbols[kSymbolWavyLine]), OrvenaFonts[kFontWavyLines], kWaveRepeat});
    wavy.SaveSmartShapeLineStyle(kGlissando);
    solid_line().SaveSmartShapeLineStyle(kSlide);
    gSSLineStyleCmp_Custom = 0;
    gSSLineStyleCmp_Glissando = kGlissando;
    gSSLineStyleCmp_TabSlide = kSlide;
}

void MakeDefaultBendCurveLineStyle() {
    if (gSSLineStyleCmp_TabBendCurve && SSLINESTYLE::Exist(gSSLineStyleCmp_TabBendCurve)) return;
    SSLINESTYLE arrow = solid_line();
    arrow.caps = {.end = kCapArrow, .end_value = 1};
    gSSLineStyleCmp_TabBendCurve = SSLINESTYLE::GetNewCmper();
    arrow.SaveSmartShapeLineStyle(gSSLineStyleCmp_TabBendCurve);
}
