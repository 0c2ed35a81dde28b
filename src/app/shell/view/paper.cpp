#include "app/shell/view/paper.h"

#include "app/shell/view_options.h"
#include "engine/graphics/asks.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/rectangles.h"
#include "engine/score/pages/pages.h"
#include "engine/store/options/option_variables.h"
#include "platform/windows/look.h"

namespace shell {

namespace {

// Fills without soft edges are the fast ones.
struct WholeDots : platform::Canvas::Scope {
    explicit WholeDots(platform::Canvas& canvas) : Scope(canvas) { canvas.set_smooth(false); }
};

platform::Color opaque(HCOLOR color) { return on_canvas({color.red, color.green, color.blue}); }

platform::Color color_of(const BackgroundRegValues& settings, platform::Color built_in) {
    return settings.useGraphic && settings.useBuiltInGraphic ? built_in : opaque(settings.colour);
}

platform::Color desk_color() { return color_of(WinBackSettings, platform::look().desk); }

// The desk, darker by so many 256ths. Mixed here, since translucent fills cost many times as much.
platform::Color shade(int depth) {
    const platform::Color desk = desk_color();
    const int light = 256 - depth * (platform::look().dark ? 3 : 1);
    return {uint8_t(desk.red * light / 256), uint8_t(desk.green * light / 256),
            uint8_t(desk.blue * light / 256)};
}

// Rings of one dot around the sheet, each fainter than the one inside. The light comes from above.
void paint_shadow(platform::Canvas& canvas, const platform::Rect& paper) {
    constexpr uint8_t kRings[] = {40, 31, 23, 16, 11, 7, 4, 2};
    constexpr double kFall = 2;
    platform::Rect inner{paper.left + 1, paper.top + 1 + kFall, paper.right - 1, paper.bottom - 1 + kFall};
    canvas.fill_rectangle({inner.left, paper.bottom, inner.right, inner.bottom}, shade(kRings[0]));
    for (const uint8_t depth : kRings) {
        const platform::Color color = shade(depth);
        const platform::Rect outer{inner.left - 1, inner.top - 1, inner.right + 1, inner.bottom + 1};
        canvas.fill_rectangle({inner.left, outer.top, inner.right, inner.top}, color);
        canvas.fill_rectangle({inner.left, inner.bottom, inner.right, outer.bottom}, color);
        canvas.fill_rectangle({outer.left, inner.top, inner.left, inner.bottom}, color);
        canvas.fill_rectangle({inner.right, inner.top, outer.right, inner.bottom}, color);
        inner = outer;
    }
}

}  // namespace

EPOINT page_size(int16_t page) {
    PAGESPEC record;
    if (!record.LoadPageSpec(page)) return {OVPU(uPageFormat.pageWidth), OVPU(uPageFormat.pageHeight)};
    return {OVPU(record.pageWidth), OVPU(record.pageHeight)};
}

void paint_desk(platform::Canvas& canvas, const platform::Rect& area) {
    const WholeDots whole(canvas);
    canvas.fill_rectangle(area, desk_color());
}

void paint_paper(platform::Canvas& canvas, const platform::Rect& area) {
    const WholeDots whole(canvas);
    canvas.fill_rectangle(area, color_of(PaperBackSettings, opaque(ECOLOR_WHITE)));
}

void paint_sheet(platform::Canvas& canvas, const platform::Rect& paper) {
    const WholeDots whole(canvas);
    paint_shadow(canvas, paper);
    paint_paper(canvas, paper);
}

}  // namespace shell

void draw_paper(const EHRECT& area, const EHRECT& paper) {
    EHRECT r;
    if (!IntersectEHRECT(r, area, paper)) return;
    shell::paint_paper(HardContext().canvas(),
                       {double(r.left), double(r.top), double(r.right), double(r.bottom)});
}
