#include "app/editing/measures.h"

#include <string>

#include "engine/layout/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/measure.h"
#include "engine/score/regions.h"
#include "engine/store/edits.h"
#include "engine/store/option_variables.h"
#include "support/bench.h"
#include "support/score_text.h"

namespace {

constexpr int kStaves = 30, kMeasures = 500;
constexpr int16_t kDocument = 1;

void write_score() {
    std::string text = "4/4 D", music;
    for (int measure = 1; measure < kMeasures; ++measure) text += " |";
    for (int measure = 0; measure < kMeasures; ++measure) music += "4d5 8e5 8f#5 2a5 |";
    for (int staff = 0; staff < kStaves; ++staff) text += "\ntreble: " + music;
    const StUndoOff off;
    uPageFormat.systemPercent = 35;  // all staves on one page
    const support::Score score(text, kDocument);
    ApplyAutomaticSpacing(1, kMeasures, 0);
    recalc(kScoreStaves);
}

void come_and_go(int16_t measure) {
    const StCurrentDocument document(kDocument);
    AddMeasure(1, measure);
    bench::keep(MMDeleteRegion(MakeStackRegion(kScoreStaves, measure, measure)));
}

}  // namespace

BENCHES {
    write_score();
    bench::measure(
        "30 staves, 500 measures: one is added and deleted, with layout", [] { come_and_go(kMeasures + 1); },
        16);
    bench::measure(
        "the same before measure 2", [] { come_and_go(2); }, 500);
}
