// Text blocks, expressions, and expressions on measures.
#include "app/plugins/records/general_kinds.h"
#include "engine/engraving/expressions/old_expressions.h"
#include "engine/score/marks/old_assignments.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

int16_t expression_number(const RecordCall& call) { return int16_t(call.id.other.number); }

class TextBlockRecords : public NumberedRecords {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        static_assert(sizeof(NEWTEXTBLOCK) == sizeof(PXTextBlock));
        NEWTEXTBLOCK block;
        const bool found = block.LoadNEWTEXTBLOCK(call.id.other.number);
        if (!found) block.ClearNEWTEXTBLOCK();
        if (call.is_before(PX_VERSION_9)) {
            PXTextBlockBefore9 old = {};
            std::memcpy(old.words, &block, sizeof old.words);
            reply.put(old);
        } else {
            block.textTag = NEWTEXTBLOCK::NewToOldTextTag(block.GetTextTag());
            reply.put(block);
        }
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        NEWTEXTBLOCK block;
        if (call.is_before(PX_VERSION_9)) {
            PXTextBlockBefore9 old;
            if (!given.take(old)) return false;
            if (given.is_given()) std::memcpy(static_cast<void*>(&block), old.words, sizeof old.words);
            block.SetTextTag(kBlockText);
        } else {
            if (!given.take(block)) return false;
            if (given.is_given()) block.SetTextTag(NEWTEXTBLOCK::OldToNewTextTag(block.textTag));
        }
        return call.id.other.number && block.SaveNEWTEXTBLOCK(call.id.other.number);
    }
    bool Delete(const RecordCall& call) const override { return DeleteTextBlock(call.id.other.number); }
    bool Step(const RecordCall& call, bool forward) const override {
        const uint16_t next = NEWTEXTBLOCK::Sweep(call.id.other.number, forward);
        if (next) call.id.other.number = next, call.id.other.place = 0;
        return next != 0;
    }
    int NewNumber() const override { return NEWTEXTBLOCK::GetNewTextBlockID(); }
};

// Where expressions are aligned: older layouts lack it, and it stays.
void keep_alignments(ExpressionDefinition& definition, const ExpressionDefinition& stored) {
    definition.SetMeasExprAlign(stored.GetMeasExprAlign());
    definition.SetNoteExprAlign(stored.GetNoteExprAlign());
}

PXExpressionBefore9 old_form(const ExpressionDefinition& definition) {
    return {definition.content,
            0,
            {definition.playValue, definition.playValue2, definition.playValue3},
            definition.exprFlags};
}

class TextExpressionRecords : public NumberedRecords {
    static constexpr int16_t kDescriptionPlace = 3;
    static constexpr size_t kLongestOldText = 96;
    static constexpr size_t kTextBefore9 = offsetof(PXTextExpressionBefore9, text);
    static constexpr size_t kText = offsetof(PXTextExpression, description);

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        static_assert(sizeof(ExpressionDefinition) == sizeof(PXExpression));
        if (call.is_before(PX_VERSION_9)) return load_old(call, reply);
        TextExprDef definition;
        if (!definition.LoadTextExpression(expression_number(call))) return false;
        reply.put(static_cast<const ExpressionDefinition&>(definition));
        reply.put_text(description(call));
        return true;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        if (expression_number(call) < 1) return false;
        if (call.is_before(PX_VERSION_9)) return save_old(call, given);
        TextExprDef definition;
        if (!given.take(static_cast<ExpressionDefinition&>(definition))) return false;
        definition.SaveTextExpression(expression_number(call));
        save_description(call, given.is_given() ? text_from(given, kText) : "");
        return true;
    }
    bool Delete(const RecordCall& call) const override {
        return TextExpression::Delete(expression_number(call));
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return step_number<int16_t>(call, forward, TextExprDef::Sweep);
    }
    int NewNumber() const override { return TextExprDef::GetNewTextExpressionCmper(); }

    static std::string text_from(const GivenRecord& given, size_t at) {
        const std::string_view text = given.bytes().substr(at);
        return std::string(text.substr(0, text.find('\0')));
    }
    static std::string description(const RecordCall& call) {
        return LoadStringFromOthers(kTextExpressionTag, call.id.other.number, kDescriptionPlace);
    }
    static void save_description(const RecordCall& call, const std::string& text) {
        if (text == description(call)) return;
        SaveArrayToOthers(kTextExpressionTag, call.id.other.number, kDescriptionPlace, text.c_str(),
                          std::max<size_t>(text.size(), 1));
    }

    static bool load_old(const RecordCall& call, RecordReply& reply) {
        TextExpression expression;
        if (!expression.LoadTextExpression(expression_number(call))) return false;
        TEXTSTYLE style;
        expression.text.FindStyle(0, style);
        PXExpressionBefore9 old = old_form(expression);
        old.content = uint16_t(uint8_t(style.font.size) << 8 | uint8_t(style.font.id));
        old.effects = style.font.effects;
        reply.put(old);
        reply.put_text(expression.text.GetPlainText(0, expression.text.length()).substr(0, kLongestOldText));
        return true;
    }

    static bool save_old(const RecordCall& call, const GivenRecord& given) {
        const int16_t number = expression_number(call);
        PXExpressionBefore9 to = {};
        if (!given.take(to)) return false;
        TextExpressionPreR9 old;
        old.font = to.content, old.effects = to.effects, old.flags = to.flags;
        std::copy_n(to.play_values, 3, old.playValues);
        if (given.is_given()) old.text = text_from(given, kTextBefore9).substr(0, kLongestOldText);

        TextExprDef stored;
        const bool replaces = stored.LoadTextExpression(number);
        const std::string its_description = description(call);
        const bool had_playback = ExistOther(kTextExpressionPlaybackTag, call.id.other.number);
        if (to.flags & kTextHasEnclosure && !ExistOther(kTextExpressionEnclosureTag, call.id.other.number)) {
            ENCLSPEC enclosure;
            enclosure.ResetEnclosure();
            SaveOther(kTextExpressionEnclosureTag, call.id.other.number, 0, &enclosure);
        }
        TextExprDef made = old.ConvertTextExpressionPreR9(number);
        if (!had_playback) DeleteOthersMultiple(kTextExpressionPlaybackTag, call.id.other.number);
        if (!replaces) return true;
        keep_alignments(made, stored);
        made.SaveTextExpression(number);
        save_description(call, its_description);
        if (stored.text_block() != made.text_block()) DeleteTextBlock(stored.text_block());
        return true;
    }
};

class ShapeExpressionRecords : public NumberedRecords {
protected:
    virtual bool is_old(const RecordCall& call) const { return call.is_before(PX_VERSION_9); }

private:
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        ShapeExprDef definition;
        const bool found = definition.LoadShapeExpression(expression_number(call));
        if (!found) definition = {};
        if (is_old(call))
            reply.put(old_form(definition));
        else
            reply.put(static_cast<const ExpressionDefinition&>(definition));
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        const int16_t number = expression_number(call);
        ShapeExprDef definition;
        if (number < 1) return false;
        if (!is_old(call)) {
            if (!given.take(static_cast<ExpressionDefinition&>(definition))) return false;
        } else {
            const ShapeExprDef stored(number);
            PXExpressionBefore9 to = old_form(stored);
            if (!given.take(to)) return false;
            ShapeExprDefPreR9 old(number);
            old.shape = to.content, old.flags = to.flags;
            std::copy_n(to.play_values, 3, old.playValues);
            definition = old.converted();
            keep_alignments(definition, stored);
        }
        definition.SaveShapeExpression(number);
        return true;
    }
    bool Delete(const RecordCall& call) const override {
        return ShapeExprDef::Delete(expression_number(call));
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return step_number<int16_t>(call, forward, ShapeExprDef::Sweep);
    }
    int NewNumber() const override { return ShapeExprDef::GetNewShapeExpressionCmper(); }
};

class ShapeExpressionRecordsOf9 : public ShapeExpressionRecords {
    bool is_old(const RecordCall&) const override { return false; }
};

class MeasureExpressionRecords : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        MeasExprAssign expression;
        const bool found = expression.LoadExprAssign(expression_number(call), call.id.other.place);
        if (found || reply.asks_for_size()) {
            MeasExprAssign_PreR13 old;
            ConvertFromNewMeasExpression_TmxR13a13(expression, old);
            call.is_before(PX_VERSION_13) ? reply.put(old) : reply.put(expression);
        }
        return found || reply.asks_for_size();
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        MeasExprAssign expression;
        if (!given.is_given()) return true;
        if (call.is_before(PX_VERSION_13)) {
            MeasExprAssign_PreR13 old;
            if (!given.take(old)) return false;
            ConvertToNewMeasExpression_TmxR13a13(old, expression);
        } else if (!given.take(expression)) {
            return false;
        }
        MSPEC measure;
        if (!measure.LoadMSPEC(expression_number(call)) ||
            expression.SaveExprAssign(measure.measure, call.id.other.place) < 0)
            return false;
        set_bits(measure.flags2, kHasMeasureExpressions, true);
        return measure.SaveMSPEC();
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        return call.id.other.place <= 0 && call.id.other.number && Save(call, given);
    }
    bool Delete(const RecordCall& call) const override {
        return MeasExprAssign::DeleteMeasExprAssign(expression_number(call), call.id.other.place);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return plugins::OtherRecords().Step(call, forward);
    }
};

const RecordsOf<TextBlockRecords> kTextBlockRecords{PX_TEXT_BLOCK};
const RecordsOf<TextExpressionRecords> kTextExpressionRecords{PX_TEXT_EXPRESSION};
const RecordsOf<ShapeExpressionRecords> kShapeExpressionRecords{PX_SHAPE_EXPRESSION};
const RecordsOf<ShapeExpressionRecordsOf9> kShapeExpressionRecordsOf9{PX_SHAPE_EXPRESSION_OF_9};
const RecordsOf<MeasureExpressionRecords> kMeasureExpressionRecords{PX_MEASURE_EXPRESSION};

}  // namespace
