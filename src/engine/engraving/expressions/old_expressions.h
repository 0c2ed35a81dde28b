#pragma once

#include <string>

#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"

// Expressions as documents before release 9 hold them: one record, without alignments.

struct ShapeExprDefPreR9 {
    uint16_t shape = 0, dropped = 0;
    int16_t playValues[3] = {};
    uint16_t flags = 0;

    explicit ShapeExprDefPreR9(int16_t number);
    void SaveShapeExpression(int16_t number) const;
    ShapeExprDef converted() const;
};
static_assert(sizeof(ShapeExprDefPreR9) == 12);

struct TextExprDefPreR9 {
    uint16_t font = 0;  // its id in the low byte, above it its size
    uint16_t effects = 0;
    int16_t playValues[3] = {};
    uint16_t flags = 0;

    void ReverseBytes();
};
static_assert(sizeof(TextExprDefPreR9) == 12);

struct TextExpressionPreR9 : TextExprDefPreR9 {
    std::string text;  // a "#" stands for a playback value; brackets may mark what isn't printed

    bool LoadTextExpression(int16_t number);
    void SaveTextExpression(int16_t number) const;
    // Stores it in today's form under this number, where its enclosure and playback data stand already.
    TextExpression ConvertTextExpressionPreR9(int16_t number) const;
};
