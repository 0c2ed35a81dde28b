#include "engine/layout/spacing/spacing.h"

#include "engine/records/region.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "support/bench.h"
#include "support/score_text.h"

// Spacing an orchestral score, and one measure of it as each edit does.

namespace {

constexpr int kStaves = 30;
constexpr int16_t kMeasures = 500;
constexpr double kMostForCell = 0.060;  // milliseconds

std::string orchestral_score() {
    std::string text = "4/4 D", music;
    for (int measure = 1; measure < kMeasures; ++measure) text += " |";
    for (int measure = 0; measure < kMeasures; ++measure) music += "4d5 8e5 8f#5 2g#4 |";
    for (int staff = 0; staff < kStaves; ++staff) text += "\ntreble: " + music;
    return text;
}

// Only one document is at hand: benches build their scores one after the other.
void space(int16_t measures) {
    static const support::Score score(orchestral_score());
    TMXREGION region;
    region.start.measure = 1, region.end.measure = measures;
    const StUndoOff off;
    bench::keep(ApplyNoteSpacing(DefaultLayoutOptions, region));
}

BENCHES {
    space(1);  // makes the score
    bench::measure(
        "space a measure of 30 staves", [] { space(1); }, kStaves * kMostForCell);
    for (const int16_t measures : {int16_t(kMeasures / 10), kMeasures})
        bench::measure(
            "space 30 staves by " + std::to_string(measures) + " measures", [=] { space(measures); },
            kStaves * measures * kMostForCell);
}

}  // namespace
