#include "app/editing/measures/measures.h"

#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "support/bench.h"
#include "support/orchestra.h"
#include "support/score_text.h"

namespace {

constexpr int kMeasures = 500;
constexpr int16_t kDocument = 1;

void write_score() {
    const StUndoOff off;
    uPageFormat.systemPercent = 35;  // all staves on one page
    const support::Score score(bench::orchestral_score(kMeasures), kDocument);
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
