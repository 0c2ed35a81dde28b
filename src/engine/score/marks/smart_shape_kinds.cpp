#include "engine/score/marks/smart_shape_kinds.h"

#include <iterator>

#include "engine/store/options/option_variables.h"

namespace {

constexpr uint16_t kSlur = kKindIsSlur | kKindHangsOnMeasures | kKindHangsOnEntries;
constexpr uint16_t kHairpin = kKindMayBeHorizontal | kKindHangsOnMeasures;
constexpr uint16_t kSign = kKindStartsHorizontal | kKindHangsOnMeasures;
constexpr uint16_t kLine = kKindIsLine | kKindMayBeHorizontal | kKindHangsOnMeasures;
constexpr uint16_t kBracket = kLine | kKindStartsHorizontal;
constexpr uint16_t kSlide = kKindIsLine | kKindMayBeHorizontal | kKindHasLineStyle | kKindHangsOnNotes;

constexpr ShapeKind kKinds[] = {
    {SmartSolidSlurTool, kSlur, kShapeBelow},  // 0
    {SmartSolidSlurTool, kSlur, kShapeAbove},
    {SmartDecrescendoTool, kHairpin},
    {SmartCrescendoTool, kHairpin},
    {Smart8vaBracketTool, kSign, kShapeBelow},
    {Smart8vaBracketTool, kSign, kShapeAbove},  // 5
    {SmartDashedBracketTool, kBracket, kShapeBelow},
    {SmartDashedBracketTool, kBracket, kShapeAbove},
    {SmartDashedSlurTool, kSlur, kShapeBelow},
    {SmartDashedSlurTool, kSlur, kShapeAbove},
    {SmartDashedLineTool, kLine},  // 10
    {SmartSolidLineTool, kLine},
    {SmartSolidBracketTool, kBracket, kShapeAbove},
    {SmartSolidBracketTool, kBracket, kShapeBelow},
    {SmartTrillTextTool, kSign},
    {SmartSolidSlurTool, kSlur},  // 15
    {SmartDashedSlurTool, kSlur},
    {SmartTrillNoTextTool, kSign},
    {SmartSolidDoubleBracketTool, kBracket, kShapeAbove},
    {SmartSolidDoubleBracketTool, kBracket, kShapeBelow},
    {Smart15maBracketTool, kSign, kShapeBelow},  // 20
    {Smart15maBracketTool, kSign, kShapeAbove},
    {SmartDashedDoubleBracketTool, kBracket, kShapeAbove},
    {SmartDashedDoubleBracketTool, kBracket, kShapeBelow},
    {},
    {SmartGlissandoTool, kSlide | kKindHangsOnMeasures},  // 25
    {SmartTabSlideTool, kSlide},
    {SmartTabBendAngleTool, kKindHangsOnMeasures | kKindHangsOnEntries},
    {SmartTabBendCurveTool, kKindHasLineStyle | kKindHangsOnMeasures | kKindHangsOnNotes},
    {SmartCustomLineTool, kLine | kKindHasLineStyle},
    {TTID_None, kBracket, kShapeBelow},  // 30
    {TTID_None, kBracket, kShapeAbove},
    {TTID_None, kBracket, kShapeBelow},
    {TTID_None, kBracket, kShapeAbove},
    {TTID_None, kBracket},
    {TTID_None, kBracket},  // 35
    {TTID_None, kBracket},
    {TTID_None, kBracket},
    {TTID_Lyric, kSign | kKindIsLine},
    {TTID_Lyric, kBracket},
};
static_assert(std::size(kKinds) == kWordExtensionShape + 1);

const ShapeKind& kind_of(const SMARTSHAPE_TYPE& type) {
    return GetShapeKind(type.isPreset ? type.preset : kNoPresetShape);
}

}  // namespace

const ShapeKind& GetShapeKind(PRESET_SMART_SHAPE kind) {
    static constexpr ShapeKind kUnknown;
    return kind >= 0 && kind < std::ssize(kKinds) ? kKinds[kind] : kUnknown;
}

SS_ATTACHABILITY GetSmartShapeAttachability(const SMARTSHAPE_TYPE& type) {
    const ShapeKind& kind = kind_of(type);
    return {kind.has(kKindHangsOnMeasures), kind.has(kKindHangsOnEntries), kind.has(kKindHangsOnNotes)};
}

TMXTOOLID GetToolFromShapeType(const SMARTSHAPE_TYPE& type) { return kind_of(type).tool; }

SMARTDIR GetGlobalSmartShapeDirection() { return gSmartShapeDirection; }

void SetGlobalSmartShapeDirection(SMARTDIR direction) {
    gSmartShapeDirection = direction < kShapeBelow ? kShapeAutomatic : direction;
}
