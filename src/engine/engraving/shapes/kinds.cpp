#include "engine/engraving/shapes/kinds.h"

std::unique_ptr<SSDRAWCONTEXT> NewSSDrawContext(const ShapeSegment& segment) {
    using namespace engraving;
    constexpr int kUnseenShape = 24;  // it has a place, and no ink
    if (segment.shape.preset() == kUnseenShape) return std::make_unique<SSDRAWCONTEXT>(segment);
    switch (segment.shape.preset()) {
        case kCrescendoShape:
        case kDecrescendoShape:
            return new_hairpin(segment);
        case kOctaveSignDownShape:
        case kOctaveSignUpShape:
        case kTwoOctavesSignDownShape:
        case kTwoOctavesSignUpShape:
            return new_octave_line(segment);
        case kTrillShape:
        case kTrillLineShape:
            return new_trill(segment);
        case kCustomLineShape:
            return new_custom_line(segment);
        case kGlissandoShape:
            return new_glissando(segment);
        case kTabSlideShape:
            return new_tab_slide(segment);
        case kBendHatShape:
            return new_bend_hat(segment);
        case kBendCurveShape:
            return new_bend_curve(segment);
        case kLyricHyphenShape:
            return new_hyphens(segment);
        case kWordExtensionShape:
            return new_word_extension(segment);
        default:
            if (segment.shape.IsSmartShapeSlur()) return new_slur(segment);
            return segment.shape.IsSmartShapeLine() ? new_line(segment) : nullptr;
    }
}

std::unique_ptr<SSDRAWCONTEXT> ResolveSmartShapeContext(const ShapeSegment& segment) {
    std::unique_ptr<SSDRAWCONTEXT> context = NewSSDrawContext(segment);
    return context && context->resolve() ? std::move(context) : nullptr;
}
