#include <algorithm>

#include "engine/engraving/signs/signs.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/records/clef_chart.h"
#include "engine/store/options/option_variables.h"

OVPU drawclef(const CLEFDEF& clef, OVPU x, OVPU y, int16_t percent, OVPU line_spacing, SignMode mode) {
    if (percent <= 0) percent = 100;
    if (line_spacing == 0) line_spacing = kStaffSpace;
    if (clef.flags & kClefIsShape)
        return std::max(
            x, drawshape(x, y, int16_t(clef.shape), nullptr, mode == kDrawSign, percent, percent).right);
    if (!clef.character) return x;

    const SAVEFONT font;
    const ESCALING scaling;
    EGraphicsContext& context = GetGraphicsContext();
    GState::CurGState.SetFontScalingRelative_Float(percent);
    if (clef.flags & kClefHasOwnFont)
        context.font.SetFont(clef.font, clef.fontSize, clef.fontEffects);
    else
        context.font.SetFont(kFontClefs);
    const OVPU baseline = y + clef.staffPosition * line_spacing / 2 + to_ovpu(OFIX(clef.baselineOffset));
    return context.EGC_CharOVPU(clef.character, x, baseline, mode == kMeasureSign);
}

OVPU GetClefChangeWidth(int16_t clef, int16_t percent) {
    return drawclef(ClefChart[size_t(clef >= 0 && clef < kClefs ? clef : 0)], 0, 0, percent, 0, kMeasureSign);
}
