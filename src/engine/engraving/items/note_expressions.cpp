#include <algorithm>

#include "engine/engraving/expressions/shown_expression.h"
#include "engine/engraving/items/drawn_item.h"
#include "engine/records/drawing.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/expression_assignments.h"

namespace {

OVPU x_of(int16_t alignment, const ItemAnchor& entry) {
    switch (alignment) {
        case kAtHeadsLeft:
            return entry.notesLeft;
        case kAtStem:
            return entry.stemX;
        case kCentredOnMainHead:
            return entry.x +
                   (entry.stemUp ? entry.stemX - entry.notesLeft : entry.notesRight - entry.stemX) / 2;
        case kCentredOnHeads:
            return (entry.notesLeft + entry.notesRight) / 2;
        case kAtHeadsRight:
            return entry.notesRight;
        case kAtMainHeadLeft:
            return entry.stemUp ? entry.notesLeft : entry.stemX;
        default:
            return entry.x;
    }
}

OVPU y_of(const NoteExprAlign& align, const ItemAnchor& entry) {
    const OVPU from_line(align.vertOffset), from_entry(align.entryOffset);
    const auto baseline = [&](OVPU by_default, int16_t kind) {
        return entry.middleLine + FetchBaselineDisp(by_default, entry.system, entry.staff, kind) + from_line;
    };
    const auto upper = [&] { return baseline(kExpressionBaseline, kExpressionAboveBaselineTag); };
    const auto lower = [&] { return baseline(-kExpressionBaseline, kExpressionBelowBaselineTag); };
    switch (align.vertRef) {
        case kOnUpperBaseline:
            return upper();
        case kOnLowerBaseline:
            return lower();
        case kOnHighestNote:
            return entry.high + from_entry;
        case kOnLowestNote:
            return entry.low + from_entry;
        case kAboveEntry:
            return entry.top + from_entry;
        case kBelowEntry:
            return entry.bottom + from_entry;
        case kAboveBaselineAndEntry:
            return std::max(upper(), entry.top + from_entry);
        case kBelowBaselineAndEntry:
            return std::min(lower(), entry.bottom + from_entry);
        default:
            return entry.base + from_line;
    }
}

}  // namespace

EPOINT PlaceOfNoteExpression(const NoteExprAlign& align, const ItemAnchor& anchor) {
    return {x_of(align.type, anchor) + OVPU(align.horzOffset), y_of(align, anchor)};
}

void DrawNoteExpr(const NoteExprAssign& assignment, int16_t index, const ItemAnchor& anchor,
                  DrawnItems items) {
    if (!(DrawFlags & kDrawNoteExpressions)) return;
    const ShownExpression expression(assignment.exprID, !assignment.has(kNoteExpressionIsText));
    if (!expression.exists()) return;
    const NoteExprAlign align = expression.definition().GetNoteExprAlign();
    EPOINT at = PlaceOfNoteExpression(align, anchor);
    at.x += OVPU(assignment.horzOffset), at.y += OVPU(assignment.vertOffset);

    Note_Att_Expression_Object report;
    report.item = index, report.expression = assignment.exprID;
    report.horzOffset = assignment.horzOffset, report.vertOffset = assignment.vertOffset;
    report.position = at;
    DrawItem(DLOBJ_NOTE_EXPRESSION, kObjectNoteExpression, report, items, [&] {
        SetItemColor(ECI_NOTE_EXPRESSIONS, assignment.has(kNoteExpressionIsHidden),
                     [&] { return NoteExprAssign::GetLinkState(anchor.entnum, index); });
        expression.draw(anchor.staff, at, align.justify);
    });
}
