#include "engine/graphics/contexts/canvas_context.h"

#include <algorithm>

#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/display/display_list.h"
#include "engine/graphics/fonts/text_run.h"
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
    return {.color = shaded(color_, pen.shade), .width = device.width, .dashes = device.dashes()};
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
        for (const TextLine& line : text.drawn_lines())
            canvas().line({from.x, from.y - line.above}, {from.x + text.width(), from.y - line.above},
                          {.color = color, .width = std::max(line.width, target_.dot)});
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
