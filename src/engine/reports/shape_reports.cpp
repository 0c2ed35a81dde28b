#include "engine/reports/shape_reports.h"

// The buttons of the smart-shape palette that make a kind.
TMXTOOLID GetToolFromShapeType(const SMARTSHAPE_TYPE& type) {
    if (!type.isPreset) return TTID_None;
    switch (type.preset) {
        case kSlurDownShape:
        case kSlurUpShape:
        case kSlurShape:
            return TMXTOOLID(201);
        case kDecrescendoShape:
            return TMXTOOLID(202);
        case kCrescendoShape:
            return TMXTOOLID(203);
        case kOctaveSignDownShape:
        case kOctaveSignUpShape:
            return TMXTOOLID(205);
        case kDashedBracketDownShape:
        case kDashedBracketUpShape:
            return TMXTOOLID(207);
        case kSolidBracketUpShape:
        case kSolidBracketDownShape:
            return TMXTOOLID(209);
        case kDashedLineShape:
            return TMXTOOLID(210);
        case kSolidLineShape:
            return TMXTOOLID(211);
        case kDashedSlurDownShape:
        case kDashedSlurUpShape:
        case kDashedSlurShape:
            return TMXTOOLID(213);
        case kTrillShape:
            return TMXTOOLID(214);
        case kTrillLineShape:
            return TMXTOOLID(215);
        case kSolidDoubleBracketUpShape:
        case kSolidDoubleBracketDownShape:
            return TMXTOOLID(216);
        case kTwoOctavesSignDownShape:
        case kTwoOctavesSignUpShape:
            return TMXTOOLID(217);
        case kDashedDoubleBracketUpShape:
        case kDashedDoubleBracketDownShape:
            return TMXTOOLID(218);
        case kGlissandoShape:
            return TMXTOOLID(219);
        case kBendHatShape:
            return TMXTOOLID(220);
        case kTabSlideShape:
            return TMXTOOLID(221);
        case kBendCurveShape:
            return TMXTOOLID(222);
        case kCustomLineShape:
            return TMXTOOLID(223);
        case kLyricHyphenShape:
        case kWordExtensionShape:
            return TTID_Lyric;
        case kNoPresetShape:
            break;
    }
    return TTID_None;
}
