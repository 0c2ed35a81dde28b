#include "engine/graphics/canvas_context.h"

#include <algorithm>

#include "engine/graphics/asks.h"
#include "engine/graphics/colors.h"
#include "engine/graphics/curves.h"
#include "engine/graphics/display_list.h"
#include "engine/graphics/gstate.h"
#include "engine/graphics/polycurves.h"
#include "engine/graphics/text_run.h"
#include "platform/path.h"

EGraphicsContextHard& HardContext() {
    static EGraphicsContextHard context;
    return context;
}

platform::Color on_canvas(const ECOLOR& c) {
    return {uint8_t(c.red >> 8), uint8_t(c.green >> 8), uint8_t(c.blue >> 8), uint8_t(c.alpha >> 8)};
}

// ---- from the document to the canvas

namespace {

platform::Color shaded(const ECOLOR& color, int16_t shade) {
    return on_canvas(shade > 0 ? MakeInterpolatedColor(shade, color, ECOLOR_WHITE) : color);
}

// A path that takes places in the document.
class DocumentPath {
public:
    explicit DocumentPath(const EGraphicsContextHard& context) : context_(context) {}

    void move_to(DPOINT p) {
        const platform::Point a = at(p);
        path.move_to(a.x, a.y);
    }
    void line_to(DPOINT p) {
        const platform::Point a = at(p);
        path.line_to(a.x, a.y);
    }
    void curve_to(DPOINT p1, DPOINT p2, DPOINT p3) {
        const platform::Point a = at(p1), b = at(p2), c = at(p3);
        path.cubic_to(a.x, a.y, b.x, b.y, c.x, c.y);
    }

    platform::Path path;

private:
    platform::Point at(DPOINT p) const { return context_.place(p.x, p.y); }
    const EGraphicsContextHard& context_;
};

}  // namespace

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

void EGraphicsContextHard::stroke(const platform::Path& path) {
    canvas().set_smooth(target_.smooth);
    canvas().stroke(path, device_pen());
    canvas().set_smooth(true);
}

void EGraphicsContextHard::fill(const platform::Path& path, int16_t shade) {
    canvas().fill(path, shaded(color_, shade));
}

// An outline of width 0 leaves a filled shape without one; an empty shape gets the thinnest line.
void EGraphicsContextHard::fill_and_stroke(const platform::Path& path, bool filled, int16_t shade) {
    if (filled) fill(path, shade);
    if (!filled || pen.width != 0) stroke(path);
}

// ---- colour and clip

void EGraphicsContextHard::SetColor(const ECOLOR& color) {
    DISPLIST::AddToDisplayList(DLDATA_COLOR(color));
    DoSetHardColor(color);
}

void EGraphicsContextHard::Clip(const ERECT& rect) {
    const EHRECT device = GState::CurGState.ERECTtoEHRECT(rect);
    DISPLIST::AddToDisplayList(DLDATA_CLIP(false, device));
    DoClip(device);
}

void EGraphicsContextHard::RestoreClip() {
    DISPLIST::AddToDisplayList(DLDATA_CLIP_RESTORE());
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

void EGraphicsContextHard::DoHardLineTo(float x, float y) {
    DoHardLine(target_.pen_place.x, target_.pen_place.y, x, y, kPenCentred);
    target_.pen_place = {x, y};
}

void EGraphicsContextHard::DoHardLine(float x1, float y1, float x2, float y2, EPEN_VMODE mode) {
    platform::Point from = place(x1, y1), to = place(x2, y2);
    const platform::Pen device = device_pen();
    if (x1 == x2 && mode != kPenCentred) {
        const double shift = mode == kPenLeftOf ? -device.width / 2 : device.width / 2;
        from.x += shift;
        to.x += shift;
    }
    canvas().set_smooth(target_.smooth);
    canvas().line(from, to, device);
    canvas().set_smooth(true);
}

void EGraphicsContextHard::DoBeam(float x1, float y1, float x2, float y2, EPEN_VMODE start, EPEN_VMODE end,
                                  float thickness, float stem_width) {
    if (thickness == 0) return;
    if (start == kPenLeftOf) x1 -= stem_width;
    if (end == kPenRightOf) x2 += stem_width;
    DocumentPath beam(*this);
    beam.move_to({x1, y1});
    beam.line_to({x2, y2});
    beam.line_to({x2, y2 - thickness});
    beam.line_to({x1, y1 - thickness});
    beam.path.close();
    fill(beam.path, 0);
}

void EGraphicsContextHard::DoRectangle(const EFRECT& rect, bool filled, int16_t shade) {
    const platform::Point a = place(rect.left, rect.top), b = place(rect.right, rect.bottom);
    platform::Path path;
    path.add_rectangle({a.x, a.y, b.x, b.y});
    fill_and_stroke(path, filled, shade);
}

void EGraphicsContextHard::DoEllipse(float centre_x, float centre_y, float width, float height, bool filled,
                                     int16_t shade) {
    const platform::Point a = place(centre_x - width / 2, centre_y + height / 2);
    const platform::Point b = place(centre_x + width / 2, centre_y - height / 2);
    platform::Path path;
    path.add_ellipse({a.x, a.y, b.x, b.y});
    fill_and_stroke(path, filled, shade);
}

void EGraphicsContextHard::DoPolyline(std::span<const DPOINT> points, bool filled, int16_t shade,
                                      bool close) {
    if (points.empty()) return;
    DocumentPath line(*this);
    line.move_to(points[0]);
    for (const DPOINT& p : points.subspan(1)) line.line_to(p);
    if (close || filled) line.path.close();
    if (filled) {
        fill(line.path, shade);
    } else {
        stroke(line.path);
    }
}

void EGraphicsContextHard::DoCurve(const DPOINT* p) {
    DocumentPath curve(*this);
    curve.move_to(p[0]);
    curve.curve_to(p[1], p[2], p[3]);
    stroke(curve.path);
}

void EGraphicsContextHard::DoSlur(const FSlur& slur) {
    DPOINT outer[4], inner[4];
    slur.GetControlPoints(outer);
    slur.GetInnerPoints(inner);
    DocumentPath shape(*this);
    shape.move_to(outer[0]);
    shape.curve_to(outer[1], outer[2], outer[3]);
    shape.line_to(inner[0]);
    shape.curve_to(inner[1], inner[2], inner[3]);
    shape.path.close();
    fill(shape.path, 0);
}

void EGraphicsContextHard::DoMultiPolyCurve(const MULTIPOLYCURVE& curve, bool filled, int16_t shade,
                                            bool close) {
    DocumentPath shape(*this);
    for (const MULTIPOLYCURVE::DRAW_OP& op : curve.operations()) {
        switch (op.kind) {
            case MULTIPOLYCURVE::kMove:
                shape.move_to(op.points[0]);
                break;
            case MULTIPOLYCURVE::kLine:
                shape.line_to(op.points[0]);
                break;
            case MULTIPOLYCURVE::kCurve:
                shape.curve_to(op.points[0], op.points[1], op.points[2]);
                break;
        }
    }
    if (shape.path.empty()) return;
    if (close && !filled) shape.path.close();
    if (filled) {
        fill(shape.path, shade);
    } else {
        stroke(shape.path);
    }
}

void EGraphicsContextHard::DoChar(uint16_t character, FPOINT at, const EROTATION& rotation) {
    const char16_t text[] = {char16_t(character)};
    DoString({text, 1}, at, rotation, kTextOfFont, {});
}

void EGraphicsContextHard::DoString(std::u16string_view text, FPOINT at, const EROTATION& rotation,
                                    EGC_TEXT_ENCODING encoding, TextSpacing spacing) {
    const platform::Color color = on_canvas(color_);
    const TextRun run(font, text, encoding, spacing);
    const platform::Point start = place(at.x, at.y);
    const auto draw = [&](platform::Point from) {
        run.draw(canvas(), from, color);
        if (!(font.requested().effects & kFontUnderline)) return;
        const double unit = font.dots() / std::max<int>(OrvenaFonts[kFontVerses].size, 1);
        const double y = from.y - psULDEPTH * unit;
        canvas().line({from.x, y}, {from.x + run.width(), y},
                      {.color = color, .width = std::max(psULWIDTH * unit, target_.dot)});
    };
    if (rotation.IsNullRotation()) return draw(start);
    const platform::Canvas::Scope turned(canvas());
    canvas().translate(start.x, start.y);
    canvas().rotate(-rotation.GetDegrees());
    draw({0, 0});
}

// ---- painting that is noted in the display list

void EGraphicsContextHard::EGCH_MoveTo(float x, float y) {
    DISPLIST::AddToDisplayList(DLDATA_MOVETO(x, y));
    DoMoveTo(x, y);
}

void EGraphicsContextHard::EGCH_LineTo(float x, float y) {
    DISPLIST::AddToDisplayList(DLDATA_LINETO(x, y, pen, GetShouldAntialias()));
    DoHardLineTo(x, y);
}

void EGraphicsContextHard::EGCH_Line(float x1, float y1, float x2, float y2) {
    DISPLIST::AddToDisplayList(DLDATA_LINE(x1, y1, x2, y2, kPenCentred, pen, GetShouldAntialias()));
    DoHardLine(x1, y1, x2, y2, kPenCentred);
}

void EGraphicsContextHard::EGCH_VerticalLine(float x, float y1, float y2, EPEN_VMODE mode) {
    DISPLIST::AddToDisplayList(DLDATA_LINE(x, y1, x, y2, mode, pen, GetShouldAntialias()));
    DoHardLine(x, y1, x, y2, mode);
}

// Stems keep their width when only the fonts are scaled.
static float stem_width() {
    const GState& s = GState::CurGState;
    const int32_t document = rounded(100 * s.document_scaling), fonts = rounded(100 * s.font_scaling);
    return EFLOAT(document == 0 ? DefStemWidth : scaled(DefStemWidth, fonts, document));
}

void EGraphicsContextHard::EGCH_Beam(float x1, float y1, float x2, float y2, float thickness,
                                     EPEN_VMODE start, EPEN_VMODE end) {
    const float stem = stem_width();
    DISPLIST::AddToDisplayList(DLDATA_BEAM(x1, y1, x2, y2, start, end, thickness, stem));
    DoBeam(x1, y1, x2, y2, start, end, thickness, stem);
}

void EGraphicsContextHard::EGCH_Rectangle(const EFRECT& rect, float line, bool filled, int16_t shade) {
    if (rect == EFRECT()) return;
    const SAVEPEN saved(*this);
    pen.width = line;
    DISPLIST::AddToDisplayList(DLDATA_RECTANGLE(rect, pen, filled, shade));
    DoRectangle(rect, filled, shade);
}

void EGraphicsContextHard::EGCH_Ellipse(float centre_x, float centre_y, float width, float height, float line,
                                        bool filled, int16_t shade) {
    if (width == 0 || height == 0) return;
    const SAVEPEN saved(*this);
    pen.width = line;
    DISPLIST::AddToDisplayList(DLDATA_ELLIPSE(centre_x, centre_y, width, height, pen, filled, shade));
    DoEllipse(centre_x, centre_y, width, height, filled, shade);
}

void EGraphicsContextHard::EGCH_Polyline(std::span<const DPOINT> points, bool filled, int16_t shade,
                                         bool close) {
    if (DISPLIST::pCurrentRecordingList)
        DISPLIST::AddToDisplayList(
            DLDATA_FILLSHAPE(std::vector<DPOINT>(points.begin(), points.end()), shade, pen, filled, close));
    DoPolyline(points, filled, shade, close);
}

void EGraphicsContextHard::EGCH_Curve(const DPOINT* p) {
    DISPLIST::AddToDisplayList(DLDATA_CURVE(p[0], p[1], p[2], p[3], pen));
    DoCurve(p);
}

void EGraphicsContextHard::EGCH_Slur(const FSlur& slur) {
    DISPLIST::AddToDisplayList(DLDATA_SLUR(slur, pen));
    DoSlur(slur);
}

void EGraphicsContextHard::EGCH_MultiPolyCurve(const MULTIPOLYCURVE& curve, bool filled, int16_t shade,
                                               bool close) {
    if (DISPLIST::pCurrentRecordingList)
        DISPLIST::AddToDisplayList(DLDATA_MULTIPOLYCURVE(curve, shade, pen, filled, close));
    DoMultiPolyCurve(curve, filled, shade, close);
}

void EGraphicsContextHard::EGCH_Char(uint16_t character, FPOINT at, const EROTATION& rotation) {
    DISPLIST::AddToDisplayList(DLDATA_DRAWCHAR(character, at, rotation, font.GetRequestedScaledFont()));
    DoChar(character, at, rotation);
}

void EGraphicsContextHard::EGCH_StringWide(std::u16string_view text, FPOINT at, const EROTATION& rotation,
                                           EGC_TEXT_ENCODING encoding, TextSpacing spacing) {
    if (DISPLIST::pCurrentRecordingList)
        DISPLIST::AddToDisplayList(DLDATA_DRAWSTRING(std::u16string(text), at, rotation, encoding, spacing,
                                                     font.GetRequestedScaledFont()));
    DoString(text, at, rotation, encoding, spacing);
}
