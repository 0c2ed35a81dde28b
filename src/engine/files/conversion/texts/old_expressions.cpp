#include "engine/engraving/expressions/old_expressions.h"

#include "engine/files/conversion/texts/expression_steps.h"

// What expressions are. TextExpressionPreR9 and ShapeExprDefPreR9 are their old records.

namespace {

// Plain words in brackets, which aren't printed. Brackets among them become ordinary characters.
std::string as_comment(std::string_view words) {
    constexpr size_t kLongest = 94;
    std::string comment;
    for (const char letter : words) {
        if (letter == '<' || letter == '>') comment += '\\';
        comment += letter;
    }
    comment = comment.substr(0, kLongest);
    if (comment.ends_with('\\')) comment.back() = ' ';  // else it would take the closing bracket along
    return '<' + comment + '>';
}

}  // namespace

void ConvertTextExpressionComments_TmxR7a3(Conversion&) {
    constexpr uint16_t kIsComment = 0x0200;
    TextExpressionPreR9 expression;
    for (int16_t number = 0; TextExprDef::Sweep(number);) {
        expression.LoadTextExpression(number);
        if (!(expression.flags & kIsComment)) continue;
        expression.text = as_comment(expression.text);
        expression.SaveTextExpression(number);
    }
}

void ConvertTextExpressions_TmxR9v10(Conversion&) {
    TextExpressionPreR9 expression;
    for (int16_t number = 0; TextExprDef::Sweep(number);)
        if (expression.LoadTextExpression(number)) expression.ConvertTextExpressionPreR9(number);
}

void ConvertShapeExpressions_TmxR9a3(Conversion&) {
    for (int16_t number = 0; ShapeExprDef::Sweep(number);)
        ShapeExprDefPreR9(number).converted().SaveShapeExpression(number);
}

void ConvertTextExpressionAlignment_TmxR9a2(Conversion&) {
    TextExprDef::ConvertTextExpressionAlignment_TmxR9a2();
}

void ConvertExpressionAlignment_TmxR9b22(Conversion&) {
    TextExprDef::ConvertTextExpressionAlignment_TmxR9b22();
    ShapeExprDef::ConvertShapeExpressionAlignment_TmxR9b22();
}
