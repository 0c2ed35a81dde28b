#include "engine/engraving/shapes/kinds.h"

std::unique_ptr<SSDRAWCONTEXT> NewSSDrawContext(const ShapeSegment& segment) {
    using namespace engraving;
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
        case kGlissandoShape:  // These don't show yet.
        case kTabSlideShape:
        case kBendHatShape:
        case kBendCurveShape:
        case kLyricHyphenShape:
        case kWordExtensionShape:
            return nullptr;
        default:
            if (segment.shape.IsSmartShapeSlur()) return new_slur(segment);
            return segment.shape.IsSmartShapeLine() ? new_line(segment) : nullptr;
    }
}
