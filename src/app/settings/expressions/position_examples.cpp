#include "app/settings/expressions/position_examples.h"

#include "app/settings/choosers/paper_paint.h"
#include "engine/engraving/expressions/stored_expression.h"
#include "engine/engraving/notes/entry_details.h"
#include "engine/engraving/signs/signs.h"
#include "engine/engraving/signs/staff_lines.h"
#include "engine/graphics/contexts/context.h"
#include "engine/layout/passes/measure_expressions.h"
#include "engine/records/music_symbols.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr float kExamplePercent = 105;
constexpr OVPU kExampleMargin = 12;
constexpr ECOLOR kAnchorColor{0x9999, 0x9999, 0xFFFF}, kMarkColor{0, 0, 0xCCCC};

// The paper with its staff in the middle.
class ExamplePaper {
public:
    ExamplePaper(platform::Canvas& canvas, const EHRECT& box) : paint_(canvas, kExamplePercent) {
        const ERECT area = GState::CurGState.EHRECTtoERECT(box);
        left = area.left + kExampleMargin, right = area.right - kExampleMargin;
        top_line = (area.top + area.bottom) / 2 + 2 * kStaffSpace;
        area_ = area;
        DrawFiveLineStaff(top_line, left, right);
    }

    OVPU middle_line() const { return top_line - 2 * kStaffSpace; }
    void barline(OVPU x) const {
        GetGraphicsContext().EGC_VerticalLine(x, top_line, top_line - 4 * kStaffSpace);
    }
    // A note on a line or in a space, from the top line down.
    void head(OVPU x, int step) const {
        setfont(kFontNoteheads);
        GetGraphicsContext().EGC_Char(MusicSymbols[kSymbolQuarterHead], x, height(step));
    }
    void stem(OVPU x, OVPU from, OVPU to) const { GetGraphicsContext().EGC_Stem(x, from, to); }
    OVPU height(int step) const { return top_line - kStaffSpace * step / 2; }

    void mark(EPOINT at, int16_t justify) const {
        EGraphicsContext& context = GetGraphicsContext();
        SetTrueOrvenaColor(kAnchorColor);
        context.EGC_Line(at.x, area_.top, at.x, area_.bottom);
        context.EGC_Line(area_.left, at.y, area_.right, at.y);
        SetTrueOrvenaColor(kMarkColor);
        setfont(kFontMusic);
        context.EGC_String(
            "fff", at.x - justified(context.EGC_StringWidthOVPU("fff"), HORZ_EXPR_ALIGN(justify)), at.y);
    }

    OVPU left, right, top_line;

private:
    PaperPaint paint_;
    ERECT area_;
};

}  // namespace

// Two heads side by side on one stem.
void DrawPositionExample(platform::Canvas& canvas, const EHRECT& box, const NoteExprAlign& align) {
    constexpr int kLowStep = 6, kHighStep = 5;
    const ExamplePaper paper(canvas, box);
    const OVPU head(GetGraphicsContext().GetStroke()), stem = 7 * kStaffSpace / 2;
    ItemAnchor entry;
    entry.x = entry.notesLeft = (paper.left + paper.right) / 2 - head;
    entry.stemX = entry.x + head, entry.notesRight = entry.stemX + head;
    entry.low = paper.height(kLowStep), entry.high = paper.height(kHighStep);
    entry.base = paper.top_line, entry.middleLine = paper.middle_line();
    entry.top = entry.high + stem, entry.bottom = entry.low - kStaffSpace / 2;
    entry.stemUp = true;
    paper.head(entry.x, kLowStep), paper.head(entry.stemX, kHighStep);
    paper.stem(entry.stemX, entry.low, entry.top);
    paper.mark(PlaceOfNoteExpression(align, entry), align.justify);
}

void DrawPositionExample(platform::Canvas& canvas, const EHRECT& box, const MeasExprAlign& align) {
    constexpr int kSteps[] = {6, 5, 4, 3};
    const ExamplePaper paper(canvas, box);
    MeasurePoints points;
    points.barline = paper.left + 2 * kStaffSpace, points.end = paper.right - kStaffSpace;
    paper.barline(points.barline), paper.barline(points.end);
    points.metre = points.barline + kStaffSpace / 2;
    points.start =
        DrawTimeSig(TIMESIG(), points.metre, paper.top_line, STAFFSPEC(), kDrawSign) + kStaffSpace / 2;
    points.musicLeft = points.start + kStaffSpace / 2, points.musicRight = points.end - kStaffSpace / 2;
    const OVPU beat = (points.musicRight - points.musicLeft) / 4;
    for (OVPU x = points.musicLeft; const int step : kSteps) {
        const OVPU stem = x + OVPU(GetGraphicsContext().GetStroke());
        paper.head(x, step), paper.stem(stem, paper.height(step), paper.height(step) + 7 * kStaffSpace / 2);
        x += beat;
    }
    const OVPU x = is_time_based(align.type) ? points.musicLeft : PointOfAlignment(align.type, points);
    const OVPU y = HeightOfReference(align.vertRef, paper.top_line, paper.middle_line(), 0, 0);
    paper.mark({x + OVPU(align.horzOffset), y + OVPU(align.vertOffset)}, align.justify);
}
