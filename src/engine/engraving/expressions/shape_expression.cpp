#include "engine/engraving/expressions/shape_expression.h"

#include <tuple>

#include "engine/engraving/signs/brackets.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/records/callbacks.h"
#include "engine/score/asks.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/store/tables/others.h"

// ---- definitions

bool ShapeExprDef::Exist(int16_t number) {
    return number > 0 && ExistOther(kShapeExpressionTag, uint16_t(number));
}
bool ShapeExprDef::Delete(int16_t number) {
    return DeleteOthersMultiple(kShapeExpressionTag, uint16_t(number));
}

bool ShapeExprDef::Sweep(int16_t& number, bool forward) {
    eOtherKey key{kShapeExpressionTag, uint16_t(number), forward ? kAfterLastInci : kBeforeFirstInci};
    if (!key.SweepOthers(kShapeExpressionTag, 0, forward)) return false;
    number = int16_t(key.cmper);
    return true;
}

int16_t ShapeExprDef::GetNewShapeExpressionCmper() {
    return int16_t(GetNewOthersCmper(kShapeExpressionTag, 1, INT16_MAX, true));
}

void ShapeExprDef::ConvertShapeExpressionAlignment_TmxR9b22() {
    for (int16_t number = 0; Sweep(number);) {
        ShapeExprDef definition(number);
        definition.noteEntryOffset = 0;
        definition.SaveShapeExpression(number);
    }
}

void ShapeExprDef::DrawShapeExpression(int16_t staff, OVPU x, OVPU y, HORZ_EXPR_ALIGN justify,
                                       EGraphicsPath* path) const {
    GState& state = GState::CurGState;
    if (has(kShapeOnScreenOnly) && !state.IsScreen()) return;
    if (has(kShapeIsBrackets)) {
        if (justify != kExprLeft) x -= justified(DrawBracketGroup(content, y, y, 0, kMeasureSign), justify);
        DrawBracketGroup(content, y, y, x, kDrawSign);
        return;
    }
    EGraphicsPath stored;
    if (!path) (path = &stored)->LoadShape(shape());

    const ESCALING before;
    const int32_t high = rounded(100. * state.document_scaling);
    const int32_t wide = has(kShapeKeepsWidth) ? high : rounded(high * state.horizontal_stretch / 100.);
    state.SetOrvenaScaling(wide, high, true);
    if (wide) x = scaled(x, high, wide);
    if (justify != kExprLeft) {
        EOBJDATA apart;  // or the expression's bounds would reach to the page's corner
        apart.StartOrvenaObject(kObjectShape);
        path->ProcessPath(0, 0, false);
        apart.EndOrvenaObject(false);
        x -= justified(path->GetPathWidth(), justify);
    }
    path->ProcessPath(x, y, true);
    if (OrvenaCallBacks.shapeDrawn) OrvenaCallBacks.shapeDrawn(staff, *path);
}

// ---- whole expressions

bool ShapeExpression::LoadShapeExpression(int16_t from) {
    *this = {};
    if (!ShapeExprDef::LoadShapeExpression(from)) return false;
    number = from;
    load_extras(kShapeExpressions, from);
    if (!has(kShapeIsBrackets)) path.LoadShape(shape());
    if (has(kHasExecShape)) executable.LoadExecShape(playValue);
    return true;
}

void ShapeExpression::SetExprPlaySettings(const ExprPlay& play) {
    ShapeExprDef::SetExprPlaySettings(play);
    executable = play.hasExecShape ? EXECSHAPE(play.value) : EXECSHAPE();
}

void ShapeExpression::SaveShapeExpression(int16_t to) {
    if (to <= 0) return;
    if (!has(kShapeIsBrackets)) content = uint16_t(path.SaveShape(shape()));
    if (has(kHasExecShape) && executable.shape) executable.SaveExecShape(playValue);
    ShapeExprDef::SaveShapeExpression(to);
    save_extras(kShapeExpressions, to);
    number = to;
}

bool ShapeExpression::Delete(int16_t number) {
    const ShapeExprDef definition(number);
    if (definition.has(kHasExecShape)) EXECSHAPE::DeleteExecShape(definition.playValue);
    return kShapeExpressions.delete_records(number);
}

void ShapeExpression::DeleteLibraryElementAndClose(int16_t number) {
    if (Delete(number)) kShapeExpressions.close_gap(number);
}

int16_t ShapeExpression::DuplicateShapeExpression(int16_t from, int16_t to) {
    ShapeExprDef copy;
    if (!to) to = GetNewShapeExpressionCmper();
    if (!to || to == from || !copy.LoadShapeExpression(from)) return 0;
    kShapeExpressions.copy_records(from, to);
    if (!copy.has(kShapeIsBrackets)) copy.content = uint16_t(SHAPEDEF::DuplicateShape(copy.shape(), 0));
    if (copy.has(kHasExecShape)) copy.playValue = EXECSHAPE::DuplicateExecShape(copy.playValue);
    copy.SaveShapeExpression(to);
    return to;
}

bool ShapeExpression::IsEquivalent(const ShapeExpression& a, const ShapeExpression& b,
                                   bool same_number_is_enough) {
    if (same_number_is_enough && a.number == b.number) return true;
    const auto settings = [](const ShapeExpression& e) {
        return std::tuple(e.playValue2, e.playValue3, e.exprFlags, e.GetMeasExprAlign(),
                          e.GetNoteExprAlign());
    };
    const bool play_alike = a.playValue == b.playValue ||
                            (a.has(kHasExecShape) && EXECSHAPE::PlayAlike(a.playValue, b.playValue));
    const bool look_alike = a.content == b.content || (!a.has(kShapeIsBrackets) && a.path == b.path);
    return settings(a) == settings(b) && a.has_extras_of(b) && play_alike && look_alike;
}
