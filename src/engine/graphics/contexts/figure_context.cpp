#include "engine/graphics/contexts/figure_context.h"

#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/text_run.h"
#include "engine/graphics/paths/curves.h"
#include "engine/graphics/paths/polycurves.h"
#include "engine/store/options/option_variables.h"

void EGraphicsContextFigures::EGCH_LineTo(float x, float y) {
    draw(pen_place_, {x, y}, kPenCentred);
    pen_place_ = {x, y};
}

void EGraphicsContextFigures::EGCH_Line(float x1, float y1, float x2, float y2) {
    draw({x1, y1}, {x2, y2}, kPenCentred);
}

void EGraphicsContextFigures::EGCH_VerticalLine(float x, float y1, float y2, EPEN_VMODE mode) {
    draw({x, y1}, {x, y2}, mode);
}

void EGraphicsContextFigures::EGCH_Beam(float x1, float y1, float x2, float y2, float thickness,
                                        EPEN_VMODE start, EPEN_VMODE end) {
    if (thickness == 0) return;
    const float stem = EFLOAT(ScaledWithFonts(DefStemWidth));
    if (start == kPenLeftOf) x1 -= stem;
    if (end == kPenRightOf) x2 += stem;
    figure_.clear().move_to({x1, y1}).line_to({x2, y2});
    figure_.line_to({x2, y2 - thickness}).line_to({x1, y1 - thickness}).close();
    draw(figure_, {.fill = true, .outline = false});
}

// An outline of width 0 leaves a filled shape without one; an empty shape gets the thinnest line.
static FigureStyle style_of(float line, bool fill, int16_t shade) {
    return {fill, !fill || line != 0, shade};
}

void EGraphicsContextFigures::EGCH_Rectangle(const EFRECT& rect, float line, bool fill, int16_t shade) {
    if (rect == EFRECT()) return;
    const SAVEPEN saved(*this);
    pen.width = line;
    draw(figure_.clear().add_rectangle(rect), style_of(line, fill, shade));
}

void EGraphicsContextFigures::EGCH_Ellipse(float centre_x, float centre_y, float width, float height,
                                           float line, bool fill, int16_t shade) {
    if (width == 0 || height == 0) return;
    const SAVEPEN saved(*this);
    pen.width = line;
    const EFRECT box(centre_x - width / 2, centre_y - height / 2, centre_x + width / 2,
                     centre_y + height / 2);
    draw(figure_.clear().add_ellipse(box), style_of(line, fill, shade));
}

void EGraphicsContextFigures::EGCH_Polyline(std::span<const DPOINT> points, bool fill, int16_t shade,
                                            bool close) {
    if (points.empty()) return;
    figure_.clear().move_to(points[0]);
    for (const DPOINT& p : points.subspan(1)) figure_.line_to(p);
    if (close || fill) figure_.close();
    draw(figure_, {fill, !fill, shade});
}

void EGraphicsContextFigures::EGCH_Curve(const DPOINT* p) {
    draw(figure_.clear().move_to(p[0]).curve_to(p[1], p[2], p[3]), {});
}

void EGraphicsContextFigures::EGCH_Slur(const FSlur& slur) {
    DPOINT outer[4], inner[4];
    slur.GetControlPoints(outer);
    slur.GetInnerPoints(inner);
    figure_.clear().move_to(outer[0]).curve_to(outer[1], outer[2], outer[3]);
    figure_.line_to(inner[0]).curve_to(inner[1], inner[2], inner[3]).close();
    draw(figure_, {.fill = true, .outline = false});
}

void EGraphicsContextFigures::EGCH_MultiPolyCurve(const MULTIPOLYCURVE& curve, bool fill, int16_t shade,
                                                  bool close) {
    figure_.clear();
    for (const MULTIPOLYCURVE::DRAW_OP& op : curve.operations()) {
        switch (op.kind) {
            case MULTIPOLYCURVE::kMove:
                figure_.move_to(op.points[0]);
                break;
            case MULTIPOLYCURVE::kLine:
                figure_.line_to(op.points[0]);
                break;
            case MULTIPOLYCURVE::kCurve:
                figure_.curve_to(op.points[0], op.points[1], op.points[2]);
                break;
        }
    }
    if (close && !fill && !figure_.empty()) figure_.close();
    draw(figure_, {fill, !fill, shade});
}

void EGraphicsContextFigures::EGCH_Char(uint16_t character, FPOINT at, const EROTATION& rotation) {
    GlyphRun::Character place;
    draw(run_of_character(font, character, place), at, rotation);
}

void EGraphicsContextFigures::EGCH_StringWide(const TextRun& text, FPOINT at, const EROTATION& rotation) {
    draw(text.glyphs(), at, rotation);
}
