#pragma once

#include "engine/engraving/expressions/stored_expression.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/score/performance/exec_shape.h"

// A reusable marking that is a stored shape, or with kShapeIsBrackets the brackets of a list.
struct ShapeExprDef : ExpressionDefinition {
    int16_t shape() const { return int16_t(content); }

    ShapeExprDef() = default;
    explicit ShapeExprDef(int16_t number) { LoadShapeExpression(number); }
    bool LoadShapeExpression(int16_t number) { return LoadDefinition(kShapeExpressionTag, number); }
    void SaveShapeExpression(int16_t number) const { SaveDefinition(kShapeExpressionTag, number); }
    static bool Exist(int16_t number);
    static bool Delete(int16_t number);                       // the definition and its description alone
    static bool Sweep(int16_t& number, bool forward = true);  // start with 0; it stays at the end
    static int16_t GetNewShapeExpressionCmper();

    // Stretched with the music, unless it keeps its width. A given path stands in for the stored shape.
    void DrawShapeExpression(int16_t staff, OVPU x, OVPU y, HORZ_EXPR_ALIGN justify,
                             EGraphicsPath* path = nullptr) const;

    static void ConvertShapeExpressionAlignment_TmxR9b22();
};

// A shape expression with all that belongs to it.
class ShapeExpression : public ShapeExprDef, public ExpressionExtras {
public:
    EGraphicsPath path;
    EXECSHAPE executable;  // that of its play settings; it has no shape when they name none

    ShapeExpression() = default;
    explicit ShapeExpression(int16_t number) { LoadShapeExpression(number); }
    bool LoadShapeExpression(int16_t number);  // false when there is none; this is then a new one
    // Its shapes too; the path becomes a new one if it names none.
    void SaveShapeExpression(int16_t number);
    void SaveShapeExpressionThis() { SaveShapeExpression(number); }
    void SetExprPlaySettings(const ExprPlay& play);

    static bool Delete(int16_t number);  // the shape stays: others may show it
    static void DeleteShallow(int16_t number) { kShapeExpressions.delete_records(number); }
    static void DeleteLibraryElementAndClose(int16_t number);
    static bool Move(int16_t from, int16_t to) { return kShapeExpressions.move_records(from, to); }
    // With a shape of its own, to a number or the first free one. Answers that; 0 when nothing was copied.
    static int16_t DuplicateShapeExpression(int16_t from, int16_t to = 0);
    static bool IsEquivalent(const ShapeExpression& a, const ShapeExpression& b, bool same_number_is_enough);
};
