#pragma once

#include <cstdint>

#include "engine/records/connection_styles.h"
#include "engine/records/smart_shapes.h"

// The two rows of a document's table of connection styles that start and end a line in one situation.
struct STYLE_PAIR {
    enum Type : int16_t { kNoType = -1, kSlur = 0, kTabSlide = 1, kGlissando = 2, kBendCurve = 4 };

    Type type = kNoType;
    int32_t direction = 0;  // a SMARTDIR; of slides their slope
    int32_t start = 0, end = 0;
    bool firstFlag = true, secondFlag = true;

    Type GetType() const { return type; }
    int32_t GetConnectStyle(bool at_end) const { return at_end ? end : start; }
    bool ValidConnectStyle(int32_t index) const { return GetGlobalConnectStylePtr(index) != nullptr; }
    // In the current document; null for a row that the table lacks.
    SSENTCNCTSTYLE* GetGlobalConnectStylePtr(int32_t index) const;
};

constexpr STYLE_PAIR STYLE_PAIR_SLUR(SMARTDIR direction, int32_t start, int32_t end, bool first = true,
                                     bool second = true) {
    return {STYLE_PAIR::kSlur, direction, start, end, first, second};
}
constexpr STYLE_PAIR STYLE_PAIR_TABSLIDE(int32_t start, int32_t end) {
    constexpr int32_t kAnySlope = -2;
    return {STYLE_PAIR::kTabSlide, kAnySlope, start, end};
}
constexpr STYLE_PAIR STYLE_PAIR_GLISSANDO(int32_t start, int32_t end) {
    return {STYLE_PAIR::kGlissando, kShapeAutomatic, start, end};
}
constexpr STYLE_PAIR STYLE_PAIR_BENDCURVE(int32_t start, int32_t end) {
    return {STYLE_PAIR::kBendCurve, kShapeAutomatic, start, end};
}

inline constexpr STYLE_PAIR StylePairsSlur[] = {
    STYLE_PAIR_SLUR(kShapeAbove, 0, 1),
    STYLE_PAIR_SLUR(kShapeBelow, 4, 5),
    STYLE_PAIR_SLUR(kShapeAbove, 8, 9),
    STYLE_PAIR_SLUR(kShapeAbove, 2, 3),
    STYLE_PAIR_SLUR(kShapeBelow, 6, 7),
    STYLE_PAIR_SLUR(kShapeAbove, 22, 9, true, false),
    STYLE_PAIR_SLUR(kShapeAbove, 23, 3, true, false),
    STYLE_PAIR_SLUR(kShapeBelow, 24, 7, true, false),
    STYLE_PAIR_SLUR(kShapeAbove, 18, 19),
    STYLE_PAIR_SLUR(kShapeBelow, 20, 21),
    STYLE_PAIR_SLUR(kShapeBelow, 14, 15),
    STYLE_PAIR_SLUR(kShapeAbove, 10, 11),
    STYLE_PAIR_SLUR(kShapeBelow, 12, 13),
    STYLE_PAIR_SLUR(kShapeAbove, 25, 26),
    STYLE_PAIR_SLUR(kShapeBelow, 27, 28),
};
inline constexpr STYLE_PAIR StylePairsTabSlide[] = {
    STYLE_PAIR_TABSLIDE(0, 1),   STYLE_PAIR_TABSLIDE(2, 3),   STYLE_PAIR_TABSLIDE(4, 5),
    STYLE_PAIR_TABSLIDE(6, 7),   STYLE_PAIR_TABSLIDE(8, 9),   STYLE_PAIR_TABSLIDE(10, 11),
    STYLE_PAIR_TABSLIDE(12, 13), STYLE_PAIR_TABSLIDE(14, 15), STYLE_PAIR_TABSLIDE(16, 17),
};
inline constexpr STYLE_PAIR StylePairsGlissando[] = {STYLE_PAIR_GLISSANDO(0, 1)};
inline constexpr STYLE_PAIR StylePairsBendCurve[] = {
    STYLE_PAIR_BENDCURVE(0, 1), STYLE_PAIR_BENDCURVE(2, 3), STYLE_PAIR_BENDCURVE(0, 6),
    STYLE_PAIR_BENDCURVE(0, 5), STYLE_PAIR_BENDCURVE(4, 3), STYLE_PAIR_BENDCURVE(0, 7),
};

struct MeasExprAssign;

// In old documents a line hung on an expression of a measure. Answers the first such that names this shape
// of this tag, loaded into `assignment`; else null, and `index` is the number of the measure's expressions.
MeasExprAssign* FetchSmartDY300(int16_t measure, int16_t shape, int16_t tag, int16_t* index,
                                MeasExprAssign* assignment);
