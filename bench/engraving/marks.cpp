#include "engine/engraving/items/lyric_lines.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/layout/passes/drawing.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/page.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/scoped_value.h"
#include "platform/drawing/images.h"
#include "support/bench.h"
#include "support/score_text.h"

// The pages of 1,000 notes that all carry one kind of mark, beside those of the bare notes.

namespace {

constexpr int kMeasures = 250;
constexpr char kBareNotes[] = "4c5 4c5 4c5 4c5";

struct Kind {
    const char* name;
    const char* measure;
    const char* syllables = nullptr;
};
constexpr Kind kKinds[] = {
    {"1,000 notes with lyrics, and bare", kBareNotes, " Hal- le- lu- jah"},
    {"1,000 notes with articulations, and bare", "4c5. 4c5> 4c5- 4c5^"},
    {"1,000 notes with chord symbols, and bare", "4c5[C] 4c5[F#m7/A] 4c5[Bbmaj7] 4c5[G7]"},
    {"1,000 notes with expressions, and bare", R"(4c5"p" 4c5"rit." 4c5"mf" 4c5"dolce")"},
    {"1,000 notes with measure expressions, and bare", R"("p" 4c5 "rit." 4c5 "mf" 4c5 "dolce" 4c5)"},
    {"1,000 notes with ties, and bare", "4c5~ 4~c5 4c5~ 4~c5"},
};

platform::Canvas& canvas() {
    static platform::Image image(612, 792);
    static platform::Canvas canvas(image);
    return canvas;
}

std::string score_of(const Kind& kind, int measures) {
    std::string bars = "4/4", music = "\ntreble:", verse = "\nverse 1:";
    for (int m = 0; m < measures; ++m) {
        if (m) bars += " |", music += " |";
        music += ' ' + std::string(kind.measure);
        if (kind.syllables) verse += kind.syllables;
    }
    return bars + music + (kind.syllables ? verse : "");
}

// These open a document, and answer the work.
auto pages_of(const Kind& kind, int16_t document) {
    const StUndoOff off;
    const support::Score score(score_of(kind, kMeasures), document);
    const PaintScope paint(canvas(), 100);
    ApplyAutomaticSpacing(1, kMeasures, 0);
    return [=] {
        const StCurrentDocument current(document);
        const PaintScope paint(canvas(), 100);
        EPage page;
        for (int16_t number = 1;; ++number) {
            EnsureLayout(kScoreStaves, number);
            page.SetPageNum(number);
            if (!DrawPage(page, kScoreStaves, nullptr, true)) break;
        }
    };
}

auto page_of_chords(bool diagrams, int16_t document) {
    const StUndoOff off;
    const support::Score score(
        score_of({"", "4c5[C] 4c5[F#m7] 4c5[Bbmaj7] 4c5[G7]"}, 16) + (diagrams ? "\nfretboards" : ""),
        document);
    const uint16_t options = std::exchange(gFretboardOptions, 0);
    return [=] {
        const StCurrentDocument current(document);
        const StValue<uint16_t> shown(gFretboardOptions, options);
        const PaintScope paint(canvas(), 100);
        EnsureLayout(kScoreStaves, 1);
        EPage page;
        page.SetPageNum(1);
        DrawPage(page, kScoreStaves, nullptr, true);
    };
}

auto lyric_lines_of(int measures, int16_t document) {
    const StUndoOff off;
    const support::Score score(score_of(kKinds[0], measures), document);
    return [=] {
        const StCurrentDocument current(document);
        bench::keep(UpdateHyphensAndWordExtensions(true, true, 1, true));
    };
}

BENCHES {
    int16_t document = 4;
    const auto bare = pages_of({"", kBareNotes}, document++);
    for (const Kind& kind : kKinds) bench::compare(kind.name, pages_of(kind, document++), bare);
    bench::compare("a page with 64 fretboards, and with the names alone", page_of_chords(true, document + 1),
                   page_of_chords(false, document + 2), 3);
    bench::measure("update the lines of 1,000 syllables", lyric_lines_of(kMeasures, document), 10);
}

}  // namespace
