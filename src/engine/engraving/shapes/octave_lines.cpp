#include <algorithm>

#include "engine/engraving/shapes/kinds.h"
#include "engine/engraving/shapes/strokes.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/store/options/option_variables.h"

namespace engraving {
namespace {

struct OctaveSign {
    PRESET_SMART_SHAPE kind;
    MusicSymbol symbol;
    EFONTIDX font;
    const char* digits;
};
constexpr OctaveSign kSigns[] = {
    {kOctaveSignDownShape, kSymbolOctaveDown, kFontOctaveDown, "8"},
    {kOctaveSignUpShape, kSymbolOctaveUp, kFontOctaveUp, "8"},
    {kTwoOctavesSignDownShape, kSymbolTwoOctavesDown, kFontTwoOctavesDown, "15"},
    {kTwoOctavesSignUpShape, kSymbolTwoOctavesUp, kFontTwoOctavesUp, "15"},
};

constexpr OVPU kLineHeight = 16;  // over the sign's baseline
constexpr OVPU kParenthesesDrop = 4;
constexpr OVPU kAfterSign = 6, kAfterParenthesis = 4;

class OctaveLine : public SSDRAWCONTEXT {
public:
    using SSDRAWCONTEXT::SSDRAWCONTEXT;

    void draw() const override {
        const OVPU left = draw_sign(), y = start().y + kLineHeight;
        if (left >= end().x) return;
        const OVPU hook = segment_.has(kShapeEnd) ? DefHookLength * -int(direction) : OVPU(0);
        HookedLine{.start = {left, y}, .end = {end().x, y}, .dashed = true, .endHook = hook}.draw();
    }

private:
    // On later systems it stands in parentheses. Answers where the line begins.
    OVPU draw_sign() const {
        const OctaveSign& sign = *std::ranges::find(kSigns, shape_.preset(), &OctaveSign::kind);
        EGraphicsContext& context = GetGraphicsContext();
        const bool again = !segment_.has(kShapeStart);
        const OVPU y = start().y;
        float x = EFLOAT(start().x);
        setfont(sign.font);
        if (again) x = context.EGC_Char('(', x, y - kParenthesesDrop);
        x = DefShowOctavaAsText ? context.EGC_String(sign.digits, x, y)
                                : context.EGC_Char(MusicSymbols[sign.symbol], x, y);
        if (again) x = context.EGC_Char(')', x, y - kParenthesesDrop);
        return OVPU(x) + (again ? kAfterParenthesis : kAfterSign);
    }
};

}  // namespace

std::unique_ptr<SSDRAWCONTEXT> new_octave_line(const ShapeSegment& segment) {
    return std::make_unique<OctaveLine>(segment);
}

}  // namespace engraving
