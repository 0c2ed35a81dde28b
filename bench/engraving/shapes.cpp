#include <memory>

#include "engine/engraving/system_shapes.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/layout/passes/drawing.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/page.h"
#include "engine/store/undo/edits.h"
#include "platform/drawing/images.h"
#include "support/bench.h"
#include "support/score_text.h"

// The smart shapes of a system whose music is drawn, until there were 1,000; in a short score and a long one.

namespace {

constexpr int kShapesInMeasure = 2;  // of each of the two attachments

platform::Canvas& canvas() {
    static platform::Image image(612, 792);
    static platform::Canvas canvas(image);
    return canvas;
}

std::string score_of(int measures) {
    std::string bars = "4/4", music, shapes;
    for (int m = 1; m <= measures; ++m) {
        if (m > 1) bars += " |", music += " |", shapes += ',';
        music += " 8c5 8a5 8g#5 8d5 8e4 8g4 8f4 8e4";
        const auto add = [&, at = std::to_string(m)](const char* kind, const char* from, const char* to) {
            shapes += kind + at + from + at + to;
        };
        add(" slur ", ".1-", ".4,");
        add(" slur ", ".5-", ".8,");
        add(" crescendo ", ".1-", ".8,");
        add(" dashed-bracket-above ", ".1-", ".8");
    }
    return bars + "\ntreble:" + music + "\nshapes:" + shapes;
}

// Opens a document, and answers the work.
auto shapes_in(int16_t document, int measures) {
    const StUndoOff off;
    const support::Score score(score_of(measures), document);
    const PaintScope paint(canvas(), 100);
    ApplyAutomaticSpacing(1, int16_t(measures), 0);
    EnsureLayout(kScoreStaves, 1);
    const auto page = std::make_shared<EPage>();
    page->SetPageNum(1);
    DrawPage(*page, kScoreStaves, nullptr, true);
    return [=](ShapeAttachment attachment) {
        return [=] {
            const StCurrentDocument current(document);
            const StCurrentEPage shown(*page);
            const PaintScope paint(canvas(), 100);
            GState::CurGState.SetPageTop(HUNIT(792));
            SSYSDISPINFO system;
            GetDispSSys(2, system);
            const int each = kShapesInMeasure * (system.lastMeasure - system.firstMeasure + 1);
            for (int drawn = 0; drawn < 1000; drawn += each) DrawSystemShapes(system, attachment);
        };
    };
}

BENCHES {
    const auto few = shapes_in(2, 40), many = shapes_in(3, 2000);
    bench::measure("draw 1,000 slurs", few(kShapesOnEntries));
    bench::measure("draw 1,000 hairpins and lines", few(kShapesOnMeasures));
    bench::compare("slurs of a system, 2,000 and 40 measures", many(kShapesOnEntries), few(kShapesOnEntries),
                   1.5);
    bench::compare("lines of a system, 2,000 and 40 measures", many(kShapesOnMeasures),
                   few(kShapesOnMeasures), 1.5);
}

}  // namespace
