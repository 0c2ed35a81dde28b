#include "app/shell/view/page_aids.h"

#include <cmath>

#include "app/shell/life/program_options.h"
#include "app/shell/view/frame_painting.h"
#include "engine/layout/pages/locks.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "platform/drawing/canvas.h"

namespace shell {

namespace {

constexpr platform::Color kAidColor{0x6F, 0x9B, 0xE6};

void paint_margins(platform::Canvas& canvas, const PAGESPEC& page, const platform::Rect& paper) {
    ERECT whole, margins;
    page.GetPageRect(whole);
    page.GetMarginRect(margins);
    if (whole.right <= 0) return;
    const double scale = paper.width() / double(whole.right);
    const auto x = [&](OVPU v) { return std::floor(paper.left + double(v) * scale) + 0.5; };
    const auto y = [&](OVPU v) { return std::floor(paper.bottom - double(v) * scale) + 0.5; };
    canvas.stroke_rectangle({x(margins.left), y(margins.top), x(margins.right), y(margins.bottom)},
                            {.color = kAidColor, .dashes = {3, 3}});
}

// Equally large at every zoom.
void paint_padlock(platform::Canvas& canvas, platform::Point top_left) {
    const platform::Canvas::Scope scope(canvas);
    canvas.translate(std::round(top_left.x), std::round(top_left.y));
    canvas.stroke_ellipse({2.25, 0.75, 7.75, 9}, {.color = kAidColor, .width = 1.5});
    fill_rounded(canvas, {0, 5, 10, 13}, 1.5, kAidColor);
}

void paint_locks(platform::Canvas& canvas, const EPage& page, const platform::Rect& paper) {
    constexpr double kBeside = 5;
    for (const SSYSINFO& system : page.systems) {
        const SSYSTRACKER& place = system.tracker;
        FREEZMEAS lock;
        if (!lock.Load(place.firstMeasure) || !lock.locked) continue;
        const double scale = paper.width() / page.record.pageWidth * place.systemScale / page.viewScale;
        paint_padlock(canvas, {paper.left + double(place.right()) * scale + kBeside,
                               paper.bottom - double(place.top) * scale});
    }
}

}  // namespace

void paint_page_aids(platform::Canvas& canvas, const EPage& page, const platform::Rect& paper) {
    if (page.record.pageWidth <= 0) return;
    if (ShowPageMargins) paint_margins(canvas, page.record, paper);
    if (ShowSystemLocks) paint_locks(canvas, page, paper);
}

}  // namespace shell
