// What a person does in one place of a long score with words, slurs, hairpins and chord symbols everywhere,
// until it is on the screen.
#include <algorithm>
#include <chrono>
#include <functional>

#include "app/editing/clips/copying.h"
#include "app/editing/clips/pasting.h"
#include "app/editing/measures/measures.h"
#include "app/editing/measures/signatures.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/start_up.h"
#include "app/shell/music_view.h"
#include "app/tools/signatures/signature_tool.h"
#include "app/tools/simple_entry/caret.h"
#include "engine/layout/asks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/store/undo/edits.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "support/bench.h"
#include "support/open_score.h"
#include "support/orchestra.h"

namespace {

double time_until_all_is_done(const std::function<void()>& act) {
    const auto start = std::chrono::steady_clock::now();
    act();
    platform::run_waiting();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

double time_of_act(const std::function<void()>& act) {
    return time_until_all_is_done([&act] { act(), GetCurrentMusicView()->paint_now(); });
}

double time_of_typed_note() {
    constexpr int kNotes = 60;
    gSimpleEntryCursor.CaretMoveTo(1, int16_t(CountMeasures() / 2), 0);
    time_until_all_is_done([] { platform::robot::press_key(platform::kKeypad0Key + 5); });  // quarters
    double sum = 0;
    for (int note = 0; note < kNotes; ++note)
        sum += time_until_all_is_done([note] { platform::robot::press_key("CDEFEDCB"[note % 8]); });
    return sum / kNotes;
}

void type_into_eight_staves() {
    constexpr int kStaves = 8;
    bench::open_score(bench::oratorio(kStaves, 250));
    const double short_one = time_of_typed_note();
    bench::open_score(bench::oratorio(kStaves, 1000));
    bench::report("oratorio, 8 staves, 250 measures: a note, mean", short_one);
    bench::report("1,000 measures, against 1.2 times that", time_of_typed_note(), 1.2 * short_one);
    Document::CloseAll();
}

void edit_thirty_staves() {
    constexpr int kInserted = 100;
    constexpr size_t kMostBytes = 300'000'000;
    bench::open_score(bench::oratorio(30, 500));
    bench::report("oratorio, 30 staves, 500 measures: a note, mean", time_of_typed_note(), 16);
    bench::report("ten measures are pasted", time_of_act([] {
                      CopyCutMusic(MakeStackRegion(kScoreStaves, 1, 10), false);
                      InsertMergeMusic(MakeStackRegion(kScoreStaves, 101, 110), true);
                  }),
                  150);
    bench::report("another key for all", time_of_act([] {
                      Edit edit(1);
                      SetKeySignature(linear_key(kMajor, 3), 1, CountMeasures());
                      FinishSignatureEdit(edit, 1, CountMeasures());
                  }),
                  500);
    const auto insert = [] { AddMeasure(1, 1), NewUpdateMusicView(kUpdateSoon); };
    bench::report("a measure is inserted in front", time_of_act(insert), 150);

    const size_t before = bench::heap_bytes();
    for (int measure = 1; measure < kInserted; ++measure) time_of_act(insert);
    // Older steps are forgotten on the way: it can be less than before.
    const size_t after = std::max(bench::heap_bytes(), before);
    bench::compare_bytes("memory after a hundred such measures", after - before, kMostBytes, 1);
    Document::CloseAll();
}

BENCHES {
    InitApp();
    type_into_eight_staves();
    edit_thirty_staves();
    ExitApp();
}

}  // namespace
