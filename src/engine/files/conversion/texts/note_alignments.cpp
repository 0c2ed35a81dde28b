#include <map>

#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/files/asks.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/texts/expression_steps.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/utility/texts/texts.h"
#include "texts/304-messages.h"

// Each expression on a note told whether it is centred on all heads. Now its definition does, so one that was
// used in both ways becomes two.

namespace {

constexpr uint16_t kCentredOnAllHeads = 0x0800;  // was in NoteExprAssign::noteAssignFlags

struct Definition {
    bool is_text;
    int16_t number;

    explicit Definition(const NoteExprAssign& use)
        : is_text(use.has(kNoteExpressionIsText)), number(use.exprID) {}
    auto operator<=>(const Definition&) const = default;

    int16_t tag() const { return is_text ? kTextExpressionTag : kShapeExpressionTag; }
    // 0 when no number is free.
    int16_t duplicate() const {
        return is_text ? TextExpression::DuplicateTextExpression(number)
                       : ShapeExpression::DuplicateShapeExpression(number);
    }
};

struct Uses {
    bool centred = false, others = false;
    int16_t number_when_centred = 0, number_of_others = 0;  // once there are two definitions
};

void align(int16_t tag, int16_t number, NoteAlignment alignment) {
    ExpressionDefinition definition;
    if (!definition.LoadDefinition(tag, number) || definition.noteAlignType == alignment) return;
    definition.noteAlignType = alignment;
    definition.SaveDefinition(tag, number);
}

void describe(int16_t number, int32_t text) {
    TextExpression expression(number);
    expression.SetDescription(HardGetString(text));
    expression.SaveTextExpression();
}

void split(const Definition& definition, Uses& uses) {
    ExpressionDefinition record;
    record.LoadDefinition(definition.tag(), definition.number);
    const bool was_centred = record.noteAlignType == kCentredOnHeads;
    if (!was_centred && record.noteAlignType != kCentredOnMainHead) return;
    const int16_t copy = definition.duplicate();
    if (copy == 0) return;
    uses.number_when_centred = was_centred ? copy : definition.number;
    uses.number_of_others = was_centred ? definition.number : copy;
    align(definition.tag(), uses.number_when_centred, kCentredOnHeads);
    align(definition.tag(), uses.number_of_others, kCentredOnMainHead);
    if (!definition.is_text) return;
    describe(uses.number_when_centred, kOnAllHeadsName);
    describe(uses.number_of_others, kOnMainHeadName);
}

}  // namespace

void ConvertNoteExprAssignments_TmxR9b11(Conversion&) {
    std::map<Definition, Uses> definitions;
    conversion::change_details<NoteExprAssign>(kNoteExpressionTag, [&](const NoteExprAssign& use) {
        Uses& uses = definitions[Definition(use)];
        (use.noteAssignFlags & kCentredOnAllHeads ? uses.centred : uses.others) = true;
    });

    const int16_t first_text = TextExprDef::GetNewTextExpressionCmper();
    const int16_t first_shape = ShapeExprDef::GetNewShapeExpressionCmper();
    for (auto& [definition, uses] : definitions) {
        if (!uses.centred) continue;
        if (uses.others)
            split(definition, uses);
        else
            align(definition.tag(), definition.number, kCentredOnHeads);
    }

    conversion::change_details<NoteExprAssign>(kNoteExpressionTag, [&](NoteExprAssign& use) {
        const bool is_centred = (use.noteAssignFlags & kCentredOnAllHeads) != 0;
        const Uses& uses = definitions[Definition(use)];
        if (uses.number_when_centred)
            use.exprID = is_centred ? uses.number_when_centred : uses.number_of_others;
        set_bits(use.noteAssignFlags, kCentredOnAllHeads, false);
    });
    MergeLikeExpressions(first_text, first_shape);
}
