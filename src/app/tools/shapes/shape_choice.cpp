#include "app/tools/shapes/shape_choice.h"

#include "app/shell/commands/key_state.h"
#include "app/shell/current_tool.h"
#include "app/shell/life/preferences.h"
#include "engine/score/marks/line_styles.h"
#include "engine/store/options/option_variables.h"

AttachmentMode SmartShapeAttachMode;

namespace {

// Nothing asks for it, and it is always stored as 0.
int32_t gShowMetaShapeSave = 0;
int32_t GetShowMetaShapeSaveTriState() { return 0; }
void SetShowMetaShapeSaveTriState(int32_t state) { gShowMetaShapeSave = state; }

const Preferences kStoredForShapes{
    Preference(742, 0, GetShowMetaShapeSaveTriState, SetShowMetaShapeSaveTriState).wide()};

bool slurs_hang_on_entries() {
    return SmartShapeAttachMode.GetAttachmentMode({true, kSlurShape}) == kAttachToEntries;
}

PRESET_SMART_SHAPE kind_of_new_slur(bool above, bool dashed) {
    const SMARTDIR direction = GetGlobalSmartShapeDirection();
    if (direction < kShapeBelow) return kNoPresetShape;
    if (direction == kShapeAutomatic && slurs_hang_on_entries())
        return dashed ? kDashedSlurShape : kSlurShape;
    if (direction == kShapeAutomatic ? above : direction > kShapeAutomatic)
        return dashed ? kDashedSlurUpShape : kSlurUpShape;
    return dashed ? kDashedSlurDownShape : kSlurDownShape;
}

bool TestSmartShapeMetaToolKey(int16_t key, char sign) {
    return key ? key == sign : TestTamsorKeyStateChar(sign);
}

}  // namespace

ATTACHMODE AttachmentMode::*AttachmentMode::family_of(PRESET_SMART_SHAPE kind) {
    if (kind == kGlissandoShape) return &AttachmentMode::glissando_;
    if (kind == kBendHatShape) return &AttachmentMode::bend_hat_;
    if (kind == kBendCurveShape) return &AttachmentMode::bend_curve_;
    return GetShapeKind(kind).has(kKindIsSlur) ? &AttachmentMode::slurs_ : nullptr;
}

ATTACHMODE AttachmentMode::GetAttachmentMode(const SMARTSHAPE_TYPE& type) const {
    if (!type.isPreset) return kAttachToNothing;
    if (const auto family = family_of(type.preset)) return this->*family;
    const ShapeKind& kind = GetShapeKind(type.preset);
    if (kind.is_of_lyrics()) return kAttachToLyrics;
    return kind.has(kKindHangsOnMeasures) ? kAttachToMeasures : kAttachToNotes;
}

void AttachmentMode::SetAttachmentMode(const SMARTSHAPE_TYPE& type, ATTACHMODE wanted) {
    const auto family = type.isPreset ? family_of(type.preset) : nullptr;
    if (!family) return;
    const SS_ATTACHABILITY can = GetSmartShapeAttachability(type);
    const bool allowed = (wanted == kAttachToMeasures && can.measures) ||
                         (wanted == kAttachToEntries && can.entries) ||
                         (wanted == kAttachToNotes && can.notes);
    this->*family = allowed       ? wanted
                    : can.notes   ? kAttachToNotes
                    : can.entries ? kAttachToEntries
                                  : kAttachToMeasures;
}

SMARTSHAPE_TYPE GetPaletteShapeType(bool above, int16_t key, TMXTOOLID tool) {
    if (tool == TTID_None) {
        // Keys are known without Shift: these two carry < and >.
        if (TestSmartShapeMetaToolKey(key, ',')) return {true, kCrescendoShape};
        if (TestSmartShapeMetaToolKey(key, '.')) return {true, kDecrescendoShape};
        if (TestSmartShapeMetaToolKey(key, 'S')) {
            const bool automatic =
                slurs_hang_on_entries() || GetGlobalSmartShapeDirection() == kShapeAutomatic;
            const PRESET_SMART_SHAPE kind = automatic ? kSlurShape : kind_of_new_slur(above, false);
            return {kind != kNoPresetShape, kind};
        }
        if (TestSmartShapeMetaToolKey(key, 'L')) return {true, kSolidLineShape};
        if (TestSmartShapeMetaToolKey(key, 'G')) return {true, kGlissandoShape};
        tool = GetCurrentTool();
    }
    if (tool == SmartSolidSlurTool || tool == SmartDashedSlurTool)
        return {true, kind_of_new_slur(above, tool == SmartDashedSlurTool)};
    return {true, KindOfTool(tool, above)};
}

uint16_t DefaultLineStyleOf(PRESET_SMART_SHAPE kind) {
    const uint16_t* style = GetShapeKind(kind).newStyle;
    return style && SSLINESTYLE::Exist(*style) ? *style : uint16_t(0);
}
