#include "engine/score/cells.h"
#include "engine/score/frame.h"
#include "engine/score/staff.h"
#include "engine/store/document_store.h"
#include "support/bench.h"
#include "support/score_text.h"

// All frames of an orchestral score.

namespace {

constexpr int kStaves = 40;
constexpr int kMeasures = 500;
constexpr double kMostForCell = 0.020;  // milliseconds

std::string orchestral_score() {
    std::string text = "4/4 D", music;
    for (int measure = 1; measure < kMeasures; ++measure) text += " |";
    for (int measure = 0; measure < kMeasures; ++measure) music += "8c5 8d5 8e5 8f#5 3:2/8(8c5 8d5 8e5) 4r |";
    for (int staff = 0; staff < kStaves; ++staff) text += "\ntreble: " + music;
    return text;
}

BENCHES {
    const StUndoOff off;
    static const support::Score score(orchestral_score());
    bench::measure(
        "load 20,000 frames",
        [] {
            for (int16_t measure = 1; measure <= kMeasures; ++measure)
                for (int16_t staff = 1; staff <= kStaves; ++staff) {
                    TGRAF frame;
                    bench::keep(frame.fetch_GHFRAME(staff, measure, 0));
                }
        },
        kStaves * kMeasures * kMostForCell);
}

}  // namespace
