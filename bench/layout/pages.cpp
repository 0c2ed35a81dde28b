#include <deque>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/display/display_list.h"
#include "engine/layout/passes/drawing.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/reports/page.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "platform/drawing/images.h"
#include "support/bench.h"
#include "support/orchestra.h"
#include "support/score_text.h"

// An orchestral score of 30 staves, in three lengths.

namespace {

constexpr int kLengths[] = {5, 50, 500};  // in measures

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

void record(EPage& page, int16_t number) {
    const PaintScope paint(canvas(), 100);
    page.ClearEPage();
    page.SetPageNum(number);
    page.list().StartRecording(10000);
    DrawPage(page, kScoreStaves, nullptr, true);
    page.list().StopRecording();
}

// With the pages that a view keeps. Answers the memory of its records, and of all together.
std::pair<size_t, size_t> open_score(const std::string& text, int16_t document) {
    constexpr int16_t kKeptPages = 8;
    const StUndoOff off;
    const size_t empty = bench::heap_bytes();
    const support::Score score(text, document);
    const size_t records = bench::heap_bytes() - empty;
    ApplyAutomaticSpacing(1, CountMeasures(), 0);
    recalc(kScoreStaves);
    std::deque<EPage> pages;
    for (int16_t number = 1; number <= std::min(CountPages(), kKeptPages); ++number)
        record(pages.emplace_back(), number);
    return {records, bench::heap_bytes() - empty};
}

// Documents 1 to 3 are the same music in three lengths; in 4 all notes are tied, in 5 none.
void open_scores() {
    uPageFormat.systemPercent = 35;  // all staves on one page, with about a dozen measures
    for (const bool tied : {true, false}) {
        std::string text = "4/4", music = "\ntreble: ";
        for (int measure = 0; measure < 16; ++measure)
            text += " |", music += tied ? "4c5~ 4~c5~ 4~c5~ 4~c5 |" : "4c5 4c5 4c5 4c5 |";
        for (int staff = 0; staff < 30; ++staff) text += music;
        open_score(text, tied ? 4 : 5);
    }
    for (int i = 0; i < 3; ++i) {
        const auto [records, all] = open_score(bench::orchestral_score(kLengths[i]), int16_t(i + 1));
        bench::compare_bytes("memory laid out and of records, " + std::to_string(kLengths[i]) + " measures",
                             all, records, i == 2 ? 10 : 0);
    }
}

void draw_first_page(int16_t document) {
    const StCurrentDocument current(document);
    static EPage page;
    record(page, 1);
}

// One note gets another pitch and length, and the page that shows it is drawn.
void edit_note(int measures, bool draw) {
    const auto measure = int16_t(measures / 2);
    bench::change_a_note(measure);
    const int16_t page = std::max(FindPage(measure), int16_t(1));
    if (!draw) return EnsureLayout(kScoreStaves, page);
    static EPage shown;
    record(shown, page);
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
    bench::compare(
        "draw a page with ties, and without", [] { draw_first_page(4); }, [] { draw_first_page(5); }, 3);
}

}  // namespace
