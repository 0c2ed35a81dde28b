#include "engine/layout/passes/repeat_bars.h"

#include <algorithm>
#include <string_view>

#include "engine/engraving/signs/brackets.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/layout/passes/barlines.h"
#include "engine/layout/passes/measure_pass.h"
#include "engine/store/options/option_variables.h"

namespace {

// From left to right: | is a thin line, I a thick one.
std::string_view lines_of(const Bar& bar) {
    constexpr std::string_view kBackToBack[] = {"|I|", "|II|", "II"};
    if (bar.backward && bar.forward) return kBackToBack[std::clamp<int>(uRepeatBackToBackStyle, 0, 2)];
    return bar.forward ? "I|" : "|I";
}

uint16_t dot(bool forward) {
    return MusicSymbols[forward ? kSymbolForwardRepeatDot : kSymbolBackwardRepeatDot];
}

}  // namespace

bool ShowsRepeatBars(const SSYSINFO& system, int16_t measure) {
    return std::ranges::any_of(ShownStaves(system, measure), [](const ShownStaff& staff) {
        return !staff.definition.has(kStaffNoRepeatBars);
    });
}

OFIX DrawRepeatBar(const Bar& bar, OVPU x, OFIX top, OFIX bottom, SignMode mode) {
    const std::string_view lines = lines_of(bar);
    const bool wings = uRepeatWingStyle && mode == kDrawSign;
    OFIX end = x;
    for (size_t i = 0; i < lines.size(); ++i) {
        const OFIX left = i ? end + std::max(uRepeatLineSpace, OFIX()) : end;
        end = DrawBarLine(left, lines[i] == 'I' ? uRepeatThickLineWidth : uRepeatThinLineWidth, top, bottom,
                          mode);
        if (wings && bar.backward && i == lines.find('I')) DrawWings(end, left, top, bottom);
        if (wings && bar.forward && i == lines.rfind('I')) DrawWings(left, end, top, bottom);
    }
    return end - OFIX(x);
}

OVPU GetRepeatDotVertPos(const STAFFSPEC& definition, bool upper, OVPU top_line) {
    const int position = upper ? definition.upper_repeat_dot() : definition.lower_repeat_dot();
    return top_line + definition.GetLineSpacing() * position / 2 +
           (upper ? uRepeatUpperDotVPos : uRepeatLowerDotVPos);
}

void DrawRepeatDots(const STAFFSPEC& definition, bool forward, OVPU x, OVPU reference) {
    const SAVEFONT font;
    setfont(kFontRepeatDots);
    EGraphicsContext& context = GetGraphicsContext();
    const OVPU middle = forward ? x + uRepeatForwardDotHPos : x - uRepeatBackwardDotHPos;
    const float left = float(middle) - context.EGC_CharWidth(dot(forward)) / 2;
    for (const bool upper : {true, false})
        if (!definition.has(upper ? kStaffNoUpperRepeatDot : kStaffNoLowerRepeatDot))
            context.EGC_Char(dot(forward), left,
                             GetRepeatDotVertPos(definition, upper, reference) + uDotLift);
}

OVPU GetRepeatDotsWidth(bool forward) {
    const SAVEFONT font;
    setfont(kFontRepeatDots);
    const OVPU middle = forward ? uRepeatForwardDotHPos : uRepeatBackwardDotHPos;
    return std::max(middle + GetGraphicsContext().EGC_CharWidthOVPU(dot(forward)) / 2, OVPU());
}

OVPU GetRoomOfBackwardDots(int16_t measure, const STAFFSPEC& definition) {
    const bool shown = MSPEC(measure).HasBackwardRepeatBar() && !definition.has(kStaffNoRepeatBars);
    return shown ? GetRepeatDotsWidth(false) : OVPU();
}
