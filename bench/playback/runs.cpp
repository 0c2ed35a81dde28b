// An orchestral score of 30 staves, played into a list.
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/run/playback.h"
#include "engine/playback/time/score_times.h"
#include "engine/records/tags.h"
#include "engine/score/performance/tempo.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "support/bench.h"
#include "support/orchestra.h"
#include "support/score_text.h"

namespace {

constexpr int16_t kShortScore = 1, kLongScore = 2;

// The times are to be found anew after it.
void change_the_tempo() {
    static int32_t ratio = 100000;
    const StUndoOff off;
    TempoDef tempo;
    tempo.ratio = ++ratio;
    tempo.InsertTempoDef(2);
}

void perform(int16_t document, const PlayRequest& request) {
    const StCurrentDocument current(document);
    change_the_tempo();
    std::deque<MIDIPACKET> sent;
    const StMidiCapture capture(sent);
    bench::keep(playback(request));
}

void lay_out_anew() {
    const StCurrentDocument current(kLongScore);
    const StUndoOff off;
    for (const int16_t tag : {kBeatChartTag, kSystemTag, kPageTag}) SweepDeleteOthers(tag);
    ApplyAutomaticSpacing(1, 500, 0);
    recalc(kScoreStaves);
}

BENCHES {
    {
        const StUndoOff off;
        support::Score(bench::orchestral_score(50), kShortScore);
        support::Score(bench::orchestral_score(500), kLongScore);
    }
    bench::compare(
        "a silent run and the layout, 500 measures", [] { perform(kLongScore, {}); }, lay_out_anew, 1);
    bench::compare(
        "a silent run, 500 and 50", [] { perform(kLongScore, {}); }, [] { perform(kShortScore, {}); }, 15);
    bench::measure(
        "from Play in measure 450 to its messages",
        [] {
            perform(kLongScore, {.start = {450, 0}, .end = {451, 0}});
        },
        300);
    bench::measure(
        "the times of 500 measures",
        [] {
            const StCurrentDocument current(kLongScore);
            change_the_tempo();
            bench::keep(ChaseRTU({500, 0}));
        },
        16);
}

}  // namespace
