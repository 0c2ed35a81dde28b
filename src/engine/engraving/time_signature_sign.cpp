#include <algorithm>
#include <string>

#include "engine/engraving/signs.h"
#include "engine/graphics/context.h"
#include "engine/graphics/gstate.h"
#include "engine/score/staff.h"
#include "engine/score/time_signature.h"
#include "engine/store/current_document.h"
#include "engine/store/option_variables.h"

namespace {

// What a linked part shows in its own way.
struct MetreStyle {
    EFONTIDX font;
    OVPU upperLift, lowerLift, symbolLift;
    uint16_t common, cut;
    OVPU before, after;

    static MetreStyle now() {
        const MusicSeparations& s = DefMusSepar;
        if (CurrOrvenaDocClass::CurrentOrvenaPart)
            return {kFontTimeSignaturesInParts, uTimeUpperLiftParts,         uTimeLowerLiftParts,
                    uTimeAbrvLiftParts,         gTimeSigAbrvCommonCharParts, gTimeSigAbrvCutCharParts,
                    OVPU(s.beforeMetreInParts), OVPU(s.afterMetreInParts)};
        return {kFontTimeSignatures,    uTimeUpperLift,      uTimeLowerLift,      uTimeAbrvLift,
                gTimeSigAbrvCommonChar, gTimeSigAbrvCutChar, OVPU(s.beforeMetre), OVPU(s.afterMetre)};
    }
};

}  // namespace

OVPU DrawTimeSig(const TIMESIG& metre, OVPU x, OVPU y, const STAFFSPEC& definition, SignMode mode,
                 ERECT* drawn) {
    if (definition.has(kStaffHidesMetres)) return x;
    const MetreStyle style = MetreStyle::now();
    const SAVEFONT font;
    EGraphicsContext& context = GetGraphicsContext();
    context.font.SetFont(style.font);
    const OVPU space = definition.GetLineSpacing();
    const OVPU start = x + style.before;

    OVPU end = start;
    int16_t numerator = 4, denominator = 4;
    metre.GetNormalTimeSigValues(numerator, denominator);
    if (metre.flags & kMetreAbbreviated) {
        end = context.EGC_CharOVPU(numerator == denominator ? style.common : style.cut, start,
                                   y - 2 * space + style.symbolLift, mode == kMeasureSign);
    } else {
        const std::string over = std::to_string(numerator), under = std::to_string(denominator);
        const OVPU upper = context.EGC_StringWidthOVPU(over), lower = context.EGC_StringWidthOVPU(under);
        const OVPU width = std::max(upper, lower);
        context.EGC_StringOVPU(over, start + (width - upper) / 2, y - space + style.upperLift,
                               mode == kMeasureSign);
        context.EGC_StringOVPU(under, start + (width - lower) / 2, y - 3 * space + style.lowerLift,
                               mode == kMeasureSign);
        end = start + width;
    }
    if (drawn) *drawn = {start, y, end, y - 4 * space};
    return end + style.after;
}
