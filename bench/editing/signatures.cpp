#include "app/editing/measures/signatures.h"

#include <chrono>
#include <optional>

#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "support/bench.h"
#include "support/orchestra.h"
#include "support/score_text.h"

namespace {

// On a fresh score, with spacing and layout, as the commands do it.
void time_signature_change(const std::string& name, int measures, int16_t last, bool of_key,
                           double limit_ms) {
    constexpr int16_t kOwnDocument = 2;
    std::optional<support::Score> score;
    if (const StUndoOff off; true) {
        uPageFormat.systemPercent = 35;
        score.emplace(bench::orchestral_score(measures), kOwnDocument);
        ApplyAutomaticSpacing(1, CountMeasures(), 0);
        recalc(kScoreStaves);
    }
    const auto start = std::chrono::steady_clock::now();
    Edit edit(0);
    TIMESIG real(kMetre3_4), shown(kMetre3_4);
    if (of_key)
        SetKeySignature(3, 1, last);
    else
        bench::keep(SetTimeSignature(real, shown, MakeStackRegion(kScoreStaves, 1, last)));
    ApplyAutomaticSpacing(1, int16_t(last + CountMeasures() - measures), 0);
    Force_UpdateLayout(false);
    edit.end();
    bench::report(name,
                  std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count(),
                  limit_ms);
}

}  // namespace

BENCHES {
    time_signature_change("30 staves, 500 measures: 3/4 on all", 500, 500, false, 1200);
    time_signature_change("the same with 250 measures", 250, 250, false, 600);
    time_signature_change("3/4 on eight of 500 measures", 500, 8, false, 120);
    time_signature_change("another key on all 500", 500, 500, true, 400);
}
