#pragma once

#include <cstdint>

// Which way a smart shape curves or hooks.
enum SMARTDIR : int32_t { kShapeBelow = -1, kShapeAutomatic = 0, kShapeAbove = 1 };

// The kinds of smart shapes, by the numbers that documents hold.
enum PRESET_SMART_SHAPE : int32_t {
    kNoPresetShape = -1,
    kSlurDownShape = 0,
    kSlurUpShape = 1,
    kDecrescendoShape = 2,
    kCrescendoShape = 3,
    kOctaveSignDownShape = 4,
    kOctaveSignUpShape = 5,
    kDashedBracketDownShape = 6,
    kDashedBracketUpShape = 7,
    kDashedSlurDownShape = 8,
    kDashedSlurUpShape = 9,
    kDashedLineShape = 10,
    kSolidLineShape = 11,
    kSolidBracketUpShape = 12,
    kSolidBracketDownShape = 13,
    kTrillShape = 14,
    kSlurShape = 15,  // its direction follows the notes
    kDashedSlurShape = 16,
    kTrillLineShape = 17,
    kSolidDoubleBracketUpShape = 18,
    kSolidDoubleBracketDownShape = 19,
    kTwoOctavesSignDownShape = 20,
    kTwoOctavesSignUpShape = 21,
    kDashedDoubleBracketUpShape = 22,
    kDashedDoubleBracketDownShape = 23,
    kGlissandoShape = 25,
    kTabSlideShape = 26,
    kBendHatShape = 27,
    kBendCurveShape = 28,
    kCustomLineShape = 29,
    kLyricHyphenShape = 38,
    kWordExtensionShape = 39,
    kPresetShapeEnd,
};

struct SMARTSHAPE_TYPE {
    bool isPreset = false;
    PRESET_SMART_SHAPE preset = kNoPresetShape;
    int16_t custom = 0;
    bool operator==(const SMARTSHAPE_TYPE&) const = default;
};
