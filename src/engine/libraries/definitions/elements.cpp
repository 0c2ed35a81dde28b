#include "engine/libraries/definitions/elements.h"

#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/libraries/definitions/asks.h"
#include "engine/libraries/definitions/uses.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/definition_numbers.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/score/pitch/percussion.h"
#include "engine/store/tables/others.h"

namespace {

bool element_exists(int16_t kind, uint16_t number) {
    return number && IsLibraryKind(kind) && ExistOther(kind, number);
}

// False when they stay.
bool free_element_of_uses(platform::Window* window, int16_t kind, uint16_t number, int32_t prompt,
                          uint16_t replacement) {
    if (!FindLibraryAssignment(kind, number, kCanDeleteUses)) {
        if (!replacement) TellElementIsUsedInShape();
        if (!replacement || kind != kShapeTag) return false;
    }
    const FateOfUses fate = replacement ? FateOfUses{FateOfUses::kReplace, replacement}
                                        : AskWhatBecomesOfUses(window, kind, prompt);
    if (fate.action == FateOfUses::kDelete) {
        FindLibraryAssignment(kind, number, kDeleteUses);
    } else if (fate.action == FateOfUses::kReplace && fate.replacement != number &&
               element_exists(kind, fate.replacement)) {
        FindLibraryAssignment(kind, number, kReplaceUses, int16_t(fate.replacement));
    } else {
        return false;
    }
    return true;
}

uint16_t copy_element_to(uint16_t free_number, int16_t kind, int16_t number) {
    CopyDefinitionRecords(kind, uint16_t(number), free_number);
    return free_number;
}

int duplicate_of(int16_t kind, int16_t number, int otherwise) {
    if (IsLibraryKind(kind) && !element_exists(kind, uint16_t(number))) return 0;
    switch (kind) {
        case kShapeTag:
            return SHAPEDEF::DuplicateShape(number, 0);
        case kExecShapeTag:
            return EXECSHAPE::DuplicateExecShape(number);
        case kTextExpressionTag:
            return TextExpression::DuplicateTextExpression(number);
        case kShapeExpressionTag:
            return ShapeExpression::DuplicateShapeExpression(number);
        case kArticulationTag:
            return ARTICULATION::DuplicateArticulation(number);
        case kLineStyleTag:
            return SSLINESTYLE::Duplicate(uint16_t(number));
        case kTextRepeatDefinitionTag:
            return TextRepeatDef::Duplicate(number);
        case kChordSuffixTag:
            return copy_element_to(CHSUFFIX::GetNewChordSuffixID(), kind, number);
        case kPercussionMapTag:
            return copy_element_to(GetAvailableDrumLibCmper(), kind, number);
        default:
            return otherwise;
    }
}

}  // namespace

bool DeleteLibraryElement(platform::Window* window, int16_t kind, uint16_t number, int32_t selection_prompt,
                          bool* uses_changed, uint16_t replacement) {
    if (uses_changed) *uses_changed = false;
    if (!element_exists(kind, number)) return false;
    if (replacement && (replacement == number || !element_exists(kind, replacement))) return false;
    if (FindLibraryAssignment(kind, number, kFindUses)) {
        if (!free_element_of_uses(window, kind, number, selection_prompt, replacement)) return false;
        if (uses_changed) *uses_changed = true;
        // Where a font's number has one byte, the replacement may not have fitted.
        if (FindLibraryAssignment(kind, number, kFindUses)) return false;
    }
    DeleteLibraryElementAndClose(kind, number);
    return true;
}

void DeleteLibraryElementAndClose(int16_t kind, uint16_t number) {
    if (!element_exists(kind, number)) return;
    DeleteLibraryElementDeep(kind, number);
    CloseDefinitionGap(kind, number);
}

void DeleteLibraryElementDeep(int16_t kind, uint16_t number) {
    switch (kind) {
        case kShapeTag:
            return SHAPEDEF::DeleteDeep(int16_t(number));
        case kLineStyleTag:
            return SSLINESTYLE::Delete(number);
        case kTextExpressionTag:
            return void(TextExpression::Delete(int16_t(number)));
        case kShapeExpressionTag:
            return void(ShapeExpression::Delete(int16_t(number)));
        default:
            if (IsLibraryKind(kind)) DeleteDefinitionRecords(kind, number);
    }
}

void SwapLibraryElements(int16_t kind, uint16_t a, uint16_t b) {
    if (IsLibraryKind(kind)) SwapDefinitions(kind, a, b);
}

bool DuplicateLibraryElement(int16_t kind, int16_t number, int16_t& copy) {
    copy = int16_t(duplicate_of(kind, number, copy));
    return copy != 0;
}

void CopyLibrary_ParentAndCompanionTags(int16_t kind, uint16_t from, uint16_t to) {
    if (IsLibraryKind(kind)) CopyDefinitionRecords(kind, from, to);
}
