#include "engine/graphics/contexts/canvas_context.h"

#include <algorithm>

#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/display/display_list.h"
#include "engine/graphics/fonts/text_run.h"
#include "engine/graphics/paths/curves.h"
#include "engine/graphics/paths/polycurves.h"
#include "engine/store/options/option_variables.h"
#include "platform/drawing/images.h"
#include "platform/drawing/path.h"

EGraphicsContextHard& HardContext() {
    static EGraphicsContextHard context;
    return context;
}

platform::Color on_canvas(const ECOLOR& c) {
    return {uint8_t(c.red >> 8), uint8_t(c.green >> 8), uint8_t(c.blue >> 8), uint8_t(c.alpha >> 8)};
}

static platform::Color shaded(const ECOLOR& color, int16_t shade) {
    return on_canvas(shade > 0 ? MakeInterpolatedColor(shade, color, ECOLOR_WHITE) : color);
}

platform::Canvas& EGraphicsContextHard::canvas() {
    static platform::Canvas nowhere;
    return target_.canvas ? *target_.canvas : nowhere;
}

platform::Point EGraphicsContextHard::place(double x, double y) const {
    const GState& s = GState::CurGState;
    return {s.device_left.value + s.EDOUBLEtoHDOUBLE_X(x),
            double(s.page_top.value) + s.device_top.value - s.EDOUBLEtoHDOUBLE_Y(y)};
}

platform::Pen EGraphicsContextHard::device_pen() const {
    const EHPEN device = MakeDevicePen(pen, float(target_.dot));
    platform::Pen result{.color = shaded(color_, pen.shade), .width = device.width};
    if (device.dash_gap == kPenDotted) {
        result.dashes = {1, 1};
    } else if (device.dash_gap > 0) {
        result.dashes = {device.dash, device.dash_gap};
    }
    return result;
}

// ---- clip

void EGraphicsContextHard::Clip(const ERECT& rect) {
    if (DISPLIST* list = DISPLIST::recording()) list->BeginClip(rect);
    DoClip(GState::CurGState.ERECTtoEHRECT(rect));
}

void EGraphicsContextHard::RestoreClip() {
    if (DISPLIST* list = DISPLIST::recording()) list->EndClip();
    DoRestoreClip();
}

void EGraphicsContextHard::DoClip(const EHRECT& r) {
    target_.clips.push_back(std::make_unique<platform::Canvas::Scope>(canvas()));
    canvas().clip({double(r.left), double(r.top), double(r.right), double(r.bottom)});
}

void EGraphicsContextHard::DoRestoreClip() {
    if (!target_.clips.empty()) target_.clips.pop_back();
}

EFRECT EGraphicsContextHard::ClipBounds() {
    const GState& s = GState::CurGState;
    const platform::Rect r = canvas().clip_bounds();
    const auto x = [&s](double v) { return float(s.HDOUBLEtoEDOUBLE_X(v - s.device_left.value)); };
    const auto y = [&s](double v) { return float(s.HDOUBLEtoEDOUBLE_Y(s.DDOUBLEtoHDOUBLE_Y(v))); };
    return EFRECT(x(r.left), y(r.top), x(r.right), y(r.bottom));
}

// ---- painting

void EGraphicsContextHard::DoLine(FPOINT start, FPOINT end, EPEN_VMODE mode) {
    platform::Point from = place(start.x, start.y), to = place(end.x, end.y);
    const platform::Pen device = device_pen();
    if (start.x == end.x && mode != kPenCentred) {
        const double shift = mode == kPenLeftOf ? -device.width / 2 : device.width / 2;
        from.x += shift;
        to.x += shift;
    }
    begin_line();
    canvas().line(from, to, device);
    end_line();
}

void EGraphicsContextHard::DoFigure(const FigureView& figure, FigureStyle style) {
    path_.clear();
    const FPOINT* next = figure.points.data();
    const auto point = [&] {
        const FPOINT p = *next++;
        return place(p.x, p.y);
    };
    for (platform::Path::Verb verb : figure.verbs) {
        switch (verb) {
            case platform::Path::Verb::move: {
                const platform::Point to = point();
                path_.move_to(to.x, to.y);
                break;
            }
            case platform::Path::Verb::line: {
                const platform::Point to = point();
                path_.line_to(to.x, to.y);
                break;
            }
            case platform::Path::Verb::cubic: {
                const platform::Point control1 = point(), control2 = point(), to = point();
                path_.cubic_to(control1.x, control1.y, control2.x, control2.y, to.x, to.y);
                break;
            }
            case platform::Path::Verb::close:
                path_.close();
                break;
        }
    }
    if (style.fill) canvas().fill(path_, shaded(color_, style.shade));
    if (!style.outline) return;
    begin_line();
    canvas().stroke(path_, device_pen());
    end_line();
}

void EGraphicsContextHard::DoText(const GlyphRun& text, FPOINT at, const EROTATION& rotation) {
    const platform::Color color = on_canvas(color_);
    const platform::Point start = place(at.x, at.y);
    const auto draw = [&](platform::Point from) {
        text.draw(canvas(), from, color);
        if (!text.lines) return;
        const double unit = text.size / std::max<int>(OrvenaFonts[kFontVerses].size, 1);
        const auto line = [&](double above) {
            canvas().line({from.x, from.y - above}, {from.x + text.width(), from.y - above},
                          {.color = color, .width = std::max(psULWIDTH * unit, target_.dot)});
        };
        constexpr double kThroughLetters = 0.25;  // of the size
        if (text.lines & kFontUnderline) line(psULDEPTH * unit);
        if (text.lines & kFontStrikeout) line(kThroughLetters * text.size);
    };
    if (rotation.IsNullRotation()) return draw(start);
    const platform::Canvas::Scope turned(canvas());
    canvas().translate(start.x, start.y);
    canvas().rotate(-rotation.GetDegrees());
    draw({0, 0});
}

bool EGraphicsContextHard::DrawImage(const platform::Image& image, const EFRECT& r) {
    if (image.empty()) return false;
    const platform::Point upper_left = place(r.left, r.top), lower_right = place(r.right, r.bottom);
    canvas().image(image, {upper_left.x, upper_left.y, lower_right.x, lower_right.y});
    return true;
}

// ---- drawing

void EGraphicsContextHard::draw(FPOINT from, FPOINT to, EPEN_VMODE mode) {
    if (DISPLIST* list = DISPLIST::recording()) list->AddLine(*this, from, to, mode);
    DoLine(from, to, mode);
}

void EGraphicsContextHard::draw(const Figure& figure, FigureStyle style) {
    if (figure.empty()) return;
    if (DISPLIST* list = DISPLIST::recording()) list->AddFigure(*this, figure, style);
    DoFigure(figure, style);
}

void EGraphicsContextHard::draw(const GlyphRun& text, FPOINT at, const EROTATION& rotation) {
    if (DISPLIST* list = DISPLIST::recording()) list->AddText(*this, text, at, rotation);
    DoText(text, at, rotation);
}

void EGraphicsContextHard::EGCH_LineTo(float x, float y) {
    draw(target_.pen_place, {x, y}, kPenCentred);
    target_.pen_place = {x, y};
}

void EGraphicsContextHard::EGCH_Line(float x1, float y1, float x2, float y2) {
    draw({x1, y1}, {x2, y2}, kPenCentred);
}

void EGraphicsContextHard::EGCH_VerticalLine(float x, float y1, float y2, EPEN_VMODE mode) {
    draw({x, y1}, {x, y2}, mode);
}

void EGraphicsContextHard::EGCH_Beam(float x1, float y1, float x2, float y2, float thickness,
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

void EGraphicsContextHard::EGCH_Rectangle(const EFRECT& rect, float line, bool fill, int16_t shade) {
    if (rect == EFRECT()) return;
    const SAVEPEN saved(*this);
    pen.width = line;
    draw(figure_.clear().add_rectangle(rect), style_of(line, fill, shade));
}

void EGraphicsContextHard::EGCH_Ellipse(float centre_x, float centre_y, float width, float height, float line,
                                        bool fill, int16_t shade) {
    if (width == 0 || height == 0) return;
    const SAVEPEN saved(*this);
    pen.width = line;
    const EFRECT box(centre_x - width / 2, centre_y - height / 2, centre_x + width / 2,
                     centre_y + height / 2);
    draw(figure_.clear().add_ellipse(box), style_of(line, fill, shade));
}

void EGraphicsContextHard::EGCH_Polyline(std::span<const DPOINT> points, bool fill, int16_t shade,
                                         bool close) {
    if (points.empty()) return;
    figure_.clear().move_to(points[0]);
    for (const DPOINT& p : points.subspan(1)) figure_.line_to(p);
    if (close || fill) figure_.close();
    draw(figure_, {fill, !fill, shade});
}

void EGraphicsContextHard::EGCH_Curve(const DPOINT* p) {
    draw(figure_.clear().move_to(p[0]).curve_to(p[1], p[2], p[3]), {});
}

void EGraphicsContextHard::EGCH_Slur(const FSlur& slur) {
    DPOINT outer[4], inner[4];
    slur.GetControlPoints(outer);
    slur.GetInnerPoints(inner);
    figure_.clear().move_to(outer[0]).curve_to(outer[1], outer[2], outer[3]);
    figure_.line_to(inner[0]).curve_to(inner[1], inner[2], inner[3]).close();
    draw(figure_, {.fill = true, .outline = false});
}

void EGraphicsContextHard::EGCH_MultiPolyCurve(const MULTIPOLYCURVE& curve, bool fill, int16_t shade,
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

void EGraphicsContextHard::EGCH_Char(uint16_t character, FPOINT at, const EROTATION& rotation) {
    GlyphRun::Character place;
    draw(run_of_character(font, character, place), at, rotation);
}

void EGraphicsContextHard::EGCH_StringWide(const TextRun& text, FPOINT at, const EROTATION& rotation) {
    draw(text.glyphs(), at, rotation);
}
