#include <memory>

#include "engine/graphics/display_list.h"
#include "engine/graphics/gstate.h"
#include "engine/graphics/paint.h"
#include "engine/layout/drawing.h"
#include "engine/layout/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/reports/page.h"
#include "engine/score/measure.h"
#include "engine/score/pages.h"
#include "engine/store/edits.h"
#include "engine/store/option_variables.h"
#include "engine/store/others.h"
#include "platform/images.h"
#include "support/bench.h"
#include "support/orchestra.h"
#include "support/score_text.h"

// An orchestral score of 30 staves, in three lengths.

namespace {

constexpr int kLengths[] = {5, 50, 500};  // in measures

// Documents 1 to 3 are the same music in three lengths.
void open_scores() {
    const StUndoOff off;
    uPageFormat.systemPercent = 35;  // all staves on one page, with about a dozen measures
    for (int i = 0; i < 3; ++i) {
        const support::Score score(bench::orchestral_score(kLengths[i]), int16_t(i + 1));
        ApplyAutomaticSpacing(1, int16_t(kLengths[i]), 0);
        recalc(kScoreStaves);
    }
}

void lay_out_from_nothing(int measures) {
    const StUndoOff off;
    for (const int16_t tag : {kBeatChartTag, kSystemTag, kPageTag}) SweepDeleteOthers(tag);
    ApplyAutomaticSpacing(1, int16_t(measures), 0);
    recalc(kScoreStaves);
}

platform::Canvas& canvas() {
    static platform::Image image(2448, 3168);
    static platform::Canvas canvas(image);
    GState::CurGState.SetPageTop(HUNIT(3168));
    return canvas;
}

// One note gets another pitch and length, and the page that shows it is drawn.
void edit_note(int measures, bool draw) {
    const auto measure = int16_t(measures / 2);
    bench::change_a_note(measure);
    const int16_t page = std::max(FindPage(measure), int16_t(1));
    if (!draw) return EnsureLayout(kScoreStaves, page);
    const PaintScope paint(canvas(), 100);
    static EPage shown;
    shown.ClearEPage();
    shown.SetPageNum(page);
    shown.list().StartRecording(10000);
    DrawPage(shown, kScoreStaves, nullptr, true);
    shown.list().StopRecording();
}

BENCHES {
    open_scores();
    const auto row = [](const std::string& what, auto work, double most_ms, double most_growth,
                        bool from_five = true) {
        const auto in = [work](int i) {
            return [work, i] {
                const StCurrentDocument document(int16_t(i + 1));
                work(kLengths[i]);
            };
        };
        bench::measure(what + ", 500 measures", in(2), most_ms);
        bench::compare(what + ", 500 and 50", in(2), in(1), most_growth);
        if (from_five) bench::compare(what + ", 50 and 5", in(1), in(0), most_growth);
    };
    row(
        "edit a note, lay out", [](int measures) { edit_note(measures, false); }, 8, 2);
    row(
        "edit a note, lay out, draw", [](int measures) { edit_note(measures, true); }, 16, 2,
        false);  // five measures fill no page
    row("lay out from nothing", lay_out_from_nothing, 1500, 20);
}

}  // namespace
