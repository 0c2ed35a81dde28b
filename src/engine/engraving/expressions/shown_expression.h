#pragma once

#include <optional>

#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"

// An expression of either kind, loaded to be drawn.
class ShownExpression {
public:
    ShownExpression(int16_t number, bool is_shape) {
        exists_ = is_shape ? shape_.LoadShapeExpression(number)
                           : text_.emplace().LoadTextExpressionForDrawing(number);
    }

    bool exists() const { return exists_; }
    const ExpressionDefinition& definition() const {
        return text_ ? static_cast<const ExpressionDefinition&>(*text_) : shape_;
    }
    void draw(int16_t staff, EPOINT at, int16_t justify) const {
        if (text_)
            text_->DrawAlignedTextExpressionAndEnclosure(at.x, at.y, HORZ_EXPR_ALIGN(justify));
        else
            shape_.DrawShapeExpression(staff, at.x, at.y, HORZ_EXPR_ALIGN(justify));
    }

private:
    std::optional<TextExpression> text_;
    ShapeExprDef shape_;
    bool exists_;
};

// Over a staff's middle line, of a document that doesn't say; the lower one lies as far below.
inline constexpr OVPU kExpressionBaseline = 144;
