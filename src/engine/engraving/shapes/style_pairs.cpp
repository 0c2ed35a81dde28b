#include "engine/engraving/shapes/style_pairs.h"

#include <span>

#include "engine/score/marks/expression_assignments.h"
#include "engine/store/options/option_variables.h"

SSENTCNCTSTYLE* STYLE_PAIR::GetGlobalConnectStylePtr(int32_t index) const {
    std::span<SSENTCNCTSTYLE> table;
    if (type == kSlur) table = SlurConnectStyles;
    if (type == kTabSlide) table = TabSlideConnectStyles;
    if (type == kGlissando) table = GlissandoConnectStyles;
    if (type == kBendCurve) table = BendCurveConnectStyles;
    return index >= 0 && index < std::ssize(table) ? &table[size_t(index)] : nullptr;
}

MeasExprAssign* FetchSmartDY300(int16_t measure, int16_t shape, int16_t tag, int16_t* index,
                                MeasExprAssign* assignment) {
    constexpr uint16_t kAnchorsLine = 0x8000, kKindBits = 0x6000;
    constexpr std::pair<uint16_t, int16_t> kTagOfKind[] = {{0x2000, 269}, {0x4000, 270}, {0, 273}};
    for (*index = 0; assignment->LoadExprAssign(measure, *index); ++*index) {
        if (assignment->exprID != shape || !(assignment->assignFlags & kAnchorsLine)) continue;
        for (const auto& [bits, its_tag] : kTagOfKind)
            if ((assignment->assignFlags & kKindBits) == bits && tag == its_tag) return assignment;
    }
    return nullptr;
}
