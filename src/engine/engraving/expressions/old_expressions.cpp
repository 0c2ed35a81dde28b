#include "engine/engraving/expressions/old_expressions.h"

#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/text/caret_text.h"
#include "engine/text/stored_texts.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr int16_t kTextInci = 1;
constexpr size_t kLongestText = 96;
constexpr uint16_t kBracketsHide = 0x0200, kShownValueMask = 0xC000;
constexpr std::string_view kShownValues[] = {"^value()", "^pass()", "^control()", ""};

void set_playback(ExpressionDefinition& definition, const int16_t (&values)[3], uint16_t flags) {
    definition.playValue = values[0], definition.playValue2 = values[1], definition.playValue3 = values[2];
    definition.exprFlags = flags;
}

// What stands in brackets becomes hidden text. A backslash makes a bracket an ordinary character.
std::string with_brackets_hidden(std::string_view text, uint16_t effects) {
    std::string result;
    int depth = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\\' && i + 1 < text.size()) {
            const char literal = text[++i];
            if (depth || (literal != '<' && literal != '>')) result += '\\';
            result += literal;
        } else if (text[i] == '<') {
            if (depth++ == 0) result += CreateEfxFormatString(effects | kFontHidden);
        } else if (text[i] == '>' && depth) {
            if (--depth == 0) result += CreateEfxFormatString(effects);
        } else {
            result += text[i];
        }
    }
    return result;
}

}  // namespace

ShapeExprDefPreR9::ShapeExprDefPreR9(int16_t number) {
    LoadOther(kShapeExpressionTag, uint16_t(number), 0, this);
}
void ShapeExprDefPreR9::SaveShapeExpression(int16_t number) const {
    SaveOther(kShapeExpressionTag, uint16_t(number), 0, this);
}

ShapeExprDef ShapeExprDefPreR9::converted() const {
    ShapeExprDef definition;
    definition.content = shape;
    set_playback(definition, playValues, flags);
    return definition;
}

void TextExprDefPreR9::ReverseBytes() { reverse_words(*this); }

bool TextExpressionPreR9::LoadTextExpression(int16_t number) {
    text = LoadStringFromOthers(kTextExpressionTag, uint16_t(number), kTextInci).substr(0, kLongestText);
    return LoadOther(kTextExpressionTag, uint16_t(number), 0, static_cast<TextExprDefPreR9*>(this));
}

void TextExpressionPreR9::SaveTextExpression(int16_t number) const {
    SaveOther(kTextExpressionTag, uint16_t(number), 0, static_cast<const TextExprDefPreR9*>(this));
    SaveStringToOthers(kTextExpressionTag, uint16_t(number), kTextInci, text.substr(0, kLongestText));
}

TextExpression TextExpressionPreR9::ConvertTextExpressionPreR9(int16_t number) const {
    const ORVENAFONT its_font{int16_t(get_field<0, 8>(font)), int16_t(get_field<8, 8>(font)), effects};
    std::string words = with_carets_doubled(text);
    if (const std::string_view value = kShownValues[get_field<14, 2>(flags)]; !value.empty())
        if (const size_t at = find_pound(words, its_font.id); at != std::string::npos)
            words.replace(at, 1, value);
    if (flags & kBracketsHide) words = with_brackets_hidden(words, effects);

    TextExprDef definition;
    set_playback(definition, playValues, flags & ~kShownValueMask);
    DeleteOthersMultiple(kTextExpressionTag, uint16_t(number));
    definition.SaveTextExpression(number);
    TextExpression expression(number);
    expression.SetText(its_font, words);
    expression.SaveTextExpression();
    return expression;
}
