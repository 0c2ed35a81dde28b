#include "engine/layout/drawing.h"
#include "engine/layout/page_layout.h"
#include "engine/graphics/gstate.h"
#include "engine/graphics/paint.h"
#include "engine/graphics/display_list.h"
#include "engine/reports/page.h"
#include "engine/score/measure.h"
#include "engine/score/pages.h"
#include "engine/score/staff_slots.h"
#include "engine/store/edits.h"
#include "platform/images.h"
#include "support/bench.h"
#include "support/score_text.h"

namespace {

constexpr int kStaves = 30;
constexpr int kMeasures = 500;

std::string orchestral_score() {
    std::string text = "4/4 D", music;
    for (int measure = 1; measure < kMeasures; ++measure) text += " |";
    for (int measure = 0; measure < kMeasures; ++measure) music += "4c5 4d5 8e5 8f#5 4r |";
    for (int staff = 0; staff < kStaves; ++staff) text += "\ntreble: " + music;
    return text;
}

BENCHES {
    const StUndoOff off;
    static const support::Score score(orchestral_score());
    static platform::Image image(2500, 3300);
    static platform::Canvas canvas(image);
    GState::CurGState.SetPageTop(HUNIT(3300));
    static EPage page;
    bench::measure("draw a page", [] {
        const PaintScope paint(canvas, 100);
        page.SetPageNum(2);
        DrawPage(page, kScoreStaves, nullptr, true);
        bench::keep(page.cells.count());
    });
    bench::measure("cells of a page", [] {
        const PaintScope paint(canvas, 100);
        page.SetPageNum(2);
        DrawPage(page, kScoreStaves, nullptr, false);
        bench::keep(page.cells.count());
    });
    bench::measure("record a page", [] {
        const PaintScope paint(canvas, 100);
        page.SetPageNum(2);
        page.list().NewList();
        page.list().StartRecording(10000);
        DrawPage(page, kScoreStaves, nullptr, true);
        page.list().StopRecording();
        bench::keep(page.cells.count());
    });
    bench::measure("play a page", [] {
        const PaintScope paint(canvas, 100);
        page.list().PlayDisplayList(10000);
    });
}

}  // namespace
