#include "app/editing/clips/copying.h"
#include "app/editing/clips/pasting.h"
#include "app/editing/mass_edit.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "support/bench.h"
#include "support/orchestra.h"
#include "support/score_text.h"

namespace {

constexpr int16_t kClipMeasures = 500, kOrchestra = 11, kWaltz = 12, kShortSong = 13, kLongSong = 14;

void write_document(int16_t document, const std::string& text) {
    const StUndoOff off;
    uPageFormat.systemPercent = 35;  // all staves on one page
    const support::Score score(text, document);
    ApplyAutomaticSpacing(1, CountMeasures(), 0);
    recalc(kScoreStaves);
}

std::string repeated(const std::string& text, int times) {
    std::string all;
    while (times-- > 0) all += text;
    return all;
}

std::string song(int measures) {
    std::string text = "4/4" + repeated(" |", measures - 1) +
                       "\ntreble: " + repeated("4c5 4d5 4e5 4f5 | ", measures - 1) +
                       "\n  shapes: slur 1.1-1.4";
    for (int m = 2; m < measures; ++m)
        text += ", slur " + std::to_string(m) + ".1-" + std::to_string(m) + ".4";
    return text + "\n  verse 1: " + repeated("Hal- le- lu- jah ", measures - 1);
}

void copy_all(int16_t document) {
    const StCurrentDocument current(document);
    bench::keep(CopyCutMusic(MakeStackRegion(kScoreStaves, 1, CountMeasures()), false));
}

void paste_into(int16_t document, int16_t measure, ODU position) {
    const StCurrentDocument current(document);
    const TMXMUSICPOINT point{kScoreStaves, 1, measure, position};
    bench::keep(InsertMergeMusic({point, point}, true));
}

}  // namespace

BENCHES {
    write_document(kOrchestra, bench::orchestral_score(kClipMeasures));
    write_document(kWaltz, "3/4" + repeated(" |", kClipMeasures * 4 / 3) + repeated("\ntreble:", 30));
    write_document(kShortSong, song(kClipMeasures));
    write_document(kLongSong, song(4 * kClipMeasures));

    bench::measure(
        "30 staves, 500 measures: four measures of a staff are copied and pasted, with layout",
        [] {
            const StCurrentDocument current(kOrchestra);
            CopyCutMusic(MakeRegion(kScoreStaves, 2, 9, 0, 2, 12, kMeasureEnd), false);
            paste_into(kOrchestra, 21, 0);
        },
        16);
    bench::measure(
        "all is copied", [] { copy_all(kOrchestra); }, 108);
    bench::measure(
        "and pasted", [] { paste_into(kOrchestra, 1, 0); }, 1200);
    bench::measure(
        "from beat 2", [] { paste_into(kOrchestra, 1, kQuarterNote); }, 1600);
    bench::measure(
        "into 3/4", [] { paste_into(kWaltz, 1, 0); }, 1600);
    bench::measure(
        "a song with slurs and lyrics is copied and pasted: 500 measures",
        [] { copy_all(kShortSong), paste_into(kShortSong, 1, 0); }, 200);
    bench::measure(
        "2000 measures", [] { copy_all(kLongSong), paste_into(kLongSong, 1, 0); }, 800);
}
