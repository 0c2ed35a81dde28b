#include "engine/engraving/shapes/kinds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/store/options/option_variables.h"

namespace engraving {
namespace {

constexpr int kMostWaves = 4000;  // a damaged document can put the end anywhere

class Trill : public SSDRAWCONTEXT {
public:
    using SSDRAWCONTEXT::SSDRAWCONTEXT;

    void draw() const override {
        EGraphicsContext& context = GetGraphicsContext();
        float x = EFLOAT(start().x);
        if (shape_.preset() == kTrillShape && segment_.has(kShapeStart)) {
            setfont(kFontTrills);
            x = context.EGC_Char(MusicSymbols[kSymbolTrillSign], x, start().y);
        }
        setfont(kFontWavyLines);
        const uint16_t wave = MusicSymbols[kSymbolWavyLine];
        const float step = context.EGC_CharWidth(wave);
        if (step < 1) return;
        // At a system's end no wave runs over the barline.
        const float limit = EFLOAT(end().x) - (segment_.has(kShapeEnd) ? 0 : step);
        for (int i = 0; i < kMostWaves && x + float(i) * step < limit; ++i)
            context.EGC_Char(wave, x + float(i) * step, start().y);
    }
};

}  // namespace

std::unique_ptr<SSDRAWCONTEXT> new_trill(const ShapeSegment& segment) {
    return std::make_unique<Trill>(segment);
}

}  // namespace engraving
