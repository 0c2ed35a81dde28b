#include "engine/postscript/context.h"

#include "engine/graphics/asks.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/postscript/page.h"
#include "engine/postscript/path_writing.h"
#include "engine/store/options/option_variables.h"

EGraphicsContextPostScript& PostScriptContext() {
    static EGraphicsContextPostScript context;
    return context;
}
EGraphicsContext& PScontext() { return PostScriptContext(); }

static double hard_x(double x) { return GState::CurGState.EDOUBLEtoHDOUBLE_X(x); }
static double hard_y(double y) { return GState::CurGState.EDOUBLEtoHDOUBLE_Y(y); }

void EGraphicsContextPostScript::SetPage(PSPage* page) {
    page_ = page;
    written_ = {};
}

// ---- what is written only when it changes

void EGraphicsContextPostScript::save() { page_->drawing.line("gs"); }

void EGraphicsContextPostScript::restore() {
    page_->drawing.line("gr");
    written_ = {};
}

void EGraphicsContextPostScript::use_color(const ECOLOR& color) {
    if (written_.color == color) return;
    written_.color = color;
    const auto part = [](uint16_t value) { return double(value) / UINT16_MAX; };
    if (color.red == color.green && color.green == color.blue)
        page_->drawing.line(part(color.red), "setgray");
    else
        page_->drawing.line(part(color.red), part(color.green), part(color.blue), "setrgbcolor");
}

void EGraphicsContextPostScript::use_pen() {
    use_color(LightenColor(OrvenaColor(), pen.shade));
    const EHPEN device = MakeDevicePen(pen);
    if (written_.width != device.width) {
        written_.width = device.width;
        page_->drawing.line(device.width, "w");
    }
    const std::vector<double> dashes = device.dashes();
    if (written_.dashes == dashes) return;
    page_->drawing.begin("[");
    for (const double length : dashes) page_->drawing.begin(length);
    page_->drawing.line("] 0 setdash");
    written_.dashes = dashes;
}

// ---- clip

void EGraphicsContextPostScript::Clip(const ERECT& r) {
    if (!page_) return;
    const double left = hard_x(r.left.value), right = hard_x(r.right.value);
    const double bottom = hard_y(r.bottom.value), top = hard_y(r.top.value);
    save();
    page_->drawing.line("newpath", left, bottom, "m", left, top, "L", right, top, "L", right, bottom, "L")
        .line("closepath eoclip newpath");
}

void EGraphicsContextPostScript::RestoreClip() {
    if (page_) restore();
}

// ---- lines and figures

void EGraphicsContextPostScript::draw(FPOINT from, FPOINT to, EPEN_VMODE mode) {
    if (!page_) return;
    use_pen();
    const std::string_view beside = from.x != to.x        ? "elw"
                                    : mode == kPenLeftOf  ? "vml"
                                    : mode == kPenRightOf ? "vmr"
                                                          : "elw";
    page_->drawing.line(hard_x(from.x), hard_y(from.y), beside, "m", hard_x(to.x), hard_y(to.y), beside,
                        "L S");
}

void EGraphicsContextPostScript::EGCH_Stem(float x, float y1, float y2, EPEN_VMODE mode) {
    if (mode == kPenCentred) return EGCH_VerticalLine(x, y1, y2, mode);
    if (!page_) return;
    use_pen();
    page_->drawing.line(hard_y(y2), hard_x(x), hard_y(y1), mode == kPenLeftOf ? "vlstem" : "vrstem");
}

void EGraphicsContextPostScript::EGCH_Beam(float x1, float y1, float x2, float y2, float thickness,
                                           EPEN_VMODE start, EPEN_VMODE end) {
    if (!page_ || thickness == 0) return;
    use_color(OrvenaColor());
    const double stem = hard_x(EFLOAT(ScaledWithFonts(DefStemWidth)));
    const auto flag = [](bool on) { return on ? "true" : "false"; };
    page_->drawing.line(hard_y(thickness), stem, hard_x(x2), hard_y(y2), flag(end != kPenRightOf), stem,
                        hard_x(x1), hard_y(y1), flag(start == kPenLeftOf), "beam");
}

void EGraphicsContextPostScript::draw(const Figure& figure, FigureStyle style) {
    if (!page_ || figure.empty()) return;
    const auto write = [&](std::string_view paint) {
        const FigureView view = figure;
        write_path(page_->drawing, view.verbs, view.points.data(), [](FPOINT p) {
            return platform::Point{hard_x(p.x), hard_y(p.y)};
        });
        page_->drawing.line(paint);
    };
    if (style.fill) use_color(LightenColor(OrvenaColor(), style.shade)), write("fill");
    if (style.outline) use_pen(), write("S");
}
