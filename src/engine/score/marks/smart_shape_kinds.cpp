#include "engine/score/marks/smart_shape_kinds.h"

#include <algorithm>
#include <iterator>

#include "engine/store/options/option_variables.h"

namespace {

constexpr uint16_t kSlur = kKindIsSlur | kKindIsDraggedFreely | kKindHangsOnMeasures | kKindHangsOnEntries;
constexpr uint16_t kHairpin = kKindIsHairpin | kKindMayBeHorizontal | kKindHangsOnMeasures;
constexpr uint16_t kSign = kKindStartsHorizontal | kKindHangsOnMeasures;
constexpr uint16_t kLine = kKindIsLine | kKindMayBeHorizontal | kKindHangsOnMeasures;
constexpr uint16_t kBracket = kLine | kKindStartsHorizontal;
constexpr uint16_t kSlide = kKindIsSlide | kKindIsLine | kKindMayBeHorizontal | kKindHangsOnNotes;

constexpr ShapeKind kKinds[] = {
    {SmartSolidSlurTool, kSlur, kShapeBelow},  // 0
    {SmartSolidSlurTool, kSlur, kShapeAbove},
    {SmartDecrescendoTool, kHairpin},
    {SmartCrescendoTool, kHairpin},
    {Smart8vaBracketTool, kSign, kShapeBelow, -12},
    {Smart8vaBracketTool, kSign, kShapeAbove, 12},  // 5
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
    {Smart15maBracketTool, kSign, kShapeBelow, -24},  // 20
    {Smart15maBracketTool, kSign, kShapeAbove, 24},
    {SmartDashedDoubleBracketTool, kBracket, kShapeAbove},
    {SmartDashedDoubleBracketTool, kBracket, kShapeBelow},
    {},
    {SmartGlissandoTool, kSlide | kKindIsDraggedFreely | kKindHangsOnMeasures, kShapeAutomatic, 0,  // 25
     &gSSLineStyleCmp_Glissando},
    {SmartTabSlideTool, kSlide, kShapeAutomatic, 0, &gSSLineStyleCmp_TabSlide},
    {SmartTabBendAngleTool, kKindIsBend | kKindHasPeak | kKindHangsOnMeasures | kKindHangsOnEntries},
    {SmartTabBendCurveTool, kKindIsBend | kKindBendsNote | kKindHangsOnMeasures | kKindHangsOnNotes,
     kShapeAutomatic, 0, &gSSLineStyleCmp_TabBendCurve},
    {SmartCustomLineTool, kLine, kShapeAutomatic, 0, &gSSLineStyleCmp_Custom},
    {TTID_None, kBracket, kShapeBelow},  // 30
    {TTID_None, kBracket, kShapeAbove},
    {TTID_None, kBracket, kShapeBelow},
    {TTID_None, kBracket, kShapeAbove},
    {TTID_None, kBracket},
    {TTID_None, kBracket},  // 35
    {TTID_None, kBracket},
    {TTID_None, kBracket},
    {TTID_Lyric, kSign | kKindIsLine},
    {TTID_Lyric, kBracket | kKindIsWordExtension},
};
static_assert(std::size(kKinds) == kPresetShapeEnd, "a kind has no row");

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

PRESET_SMART_SHAPE KindOfTool(TMXTOOLID tool, bool above) {
    if (tool == TTID_None || tool == TTID_Lyric) return kNoPresetShape;
    const SMARTDIR other_side = above ? kShapeBelow : kShapeAbove;
    const ShapeKind* found = std::ranges::find_if(
        kKinds, [=](const ShapeKind& kind) { return kind.tool == tool && kind.direction != other_side; });
    return found == std::end(kKinds) ? kNoPresetShape : PRESET_SMART_SHAPE(found - kKinds);
}

SMARTDIR GetGlobalSmartShapeDirection() { return gSmartShapeDirection; }

void SetGlobalSmartShapeDirection(SMARTDIR direction) {
    gSmartShapeDirection = direction < kShapeBelow ? kShapeAutomatic : direction;
}
