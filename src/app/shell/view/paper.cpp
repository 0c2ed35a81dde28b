#include "app/shell/view/paper.h"

#include "app/shell/view_options.h"
#include "engine/graphics/asks.h"
#include "engine/graphics/canvas_context.h"
#include "engine/graphics/rectangles.h"
#include "engine/score/pages.h"
#include "engine/store/option_variables.h"
#include "platform/look.h"

namespace shell {

namespace {

// Rings of one dot around the sheet, each fainter than the one inside. The light comes from above.
void paint_shadow(platform::Canvas& canvas, const platform::Rect& paper) {
    constexpr uint8_t kRings[] = {34, 26, 19, 13, 9, 6, 4, 2, 1};
    constexpr double kFall = 2;
    const int depth = platform::look().dark ? 3 : 1;
    platform::Rect inner{paper.left + 1, paper.top + 1 + kFall, paper.right - 1, paper.bottom - 1 + kFall};
    const auto shade = [&](uint8_t alpha) { return platform::Color{8, 14, 28, uint8_t(alpha * depth)}; };
    canvas.fill_rectangle({inner.left, paper.bottom, inner.right, inner.bottom}, shade(kRings[0]));
    for (const uint8_t alpha : kRings) {
        const platform::Rect outer{inner.left - 1, inner.top - 1, inner.right + 1, inner.bottom + 1};
        canvas.fill_rectangle({inner.left, outer.top, inner.right, inner.top}, shade(alpha));
        canvas.fill_rectangle({inner.left, inner.bottom, inner.right, outer.bottom}, shade(alpha));
        canvas.fill_rectangle({outer.left, inner.top, inner.left, inner.bottom}, shade(alpha));
        canvas.fill_rectangle({inner.right, inner.top, outer.right, inner.bottom}, shade(alpha));
        inner = outer;
    }
}

platform::Color opaque(HCOLOR color) { return on_canvas({color.red, color.green, color.blue}); }

}  // namespace

EPOINT page_size(int16_t page) {
    PAGESPEC record;
    if (!record.LoadPageSpec(page)) return {OVPU(uPageFormat.pageWidth), OVPU(uPageFormat.pageHeight)};
    return {OVPU(record.pageWidth), OVPU(record.pageHeight)};
}

platform::Color paper_color() { return opaque(PaperBackSettings.colour); }

void paint_desk(platform::Canvas& canvas, const platform::Rect& area) {
    const platform::Color chosen = opaque(WinBackSettings.colour);
    canvas.fill_rectangle(area, chosen == opaque(kUsualDeskColor) ? platform::look().desk : chosen);
}

void paint_sheet(platform::Canvas& canvas, const platform::Rect& paper) {
    paint_shadow(canvas, paper);
    canvas.fill_rectangle(paper, paper_color());
}

}  // namespace shell

void draw_paper(const EHRECT& area, const EHRECT& paper) {
    EHRECT r;
    if (!IntersectEHRECT(r, area, paper)) return;
    HardContext().canvas().fill_rectangle({double(r.left), double(r.top), double(r.right), double(r.bottom)},
                                          shell::paper_color());
}
