// Thirty parts of one staff each, beside spacing and laying out the score that they belong to.
#include "app/setup/parts/saving_parts.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "support/bench.h"
#include "support/orchestra.h"
#include "support/score_text.h"

namespace {

constexpr int16_t kStaves = 30, kMeasures = 500;

// Not made before the rows run: the program's start and end, which are timed first, close all documents.
void open_score() { static const support::Score score(bench::orchestral_score(kMeasures)); }

void build_parts() {
    std::vector<KCPartSpec> specs(kStaves);
    for (int16_t staff = 1; KCPartSpec & spec : specs) {
        spec.part = uint16_t(staff);
        spec.flags |= kPartIsNew;
        spec.nodes = {{{}, {staff++}}};
    }
    SaveLinkedPartSpecs(specs);
}

void lay_out_score() {
    Edit edit(kUndoNameLayout);
    for (const int16_t tag : {kBeatChartTag, kSystemTag, kPageTag}) SweepDeleteOthers(tag);
    ApplyAutomaticSpacing(1, kMeasures, 0);
    recalc(kScoreStaves);
    edit.end();
}

BENCHES {
    bench::compare("30 parts of 500 measures, and their score", build_parts, lay_out_score, 3, open_score);
}

}  // namespace
