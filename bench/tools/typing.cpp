// From a key to its note on the screen, while a person types without a pause into 30 staves by 500 measures.
#include <algorithm>
#include <chrono>
#include <numeric>
#include <span>
#include <stdexcept>
#include <thread>

#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/start_up.h"
#include "app/shell/music_view.h"
#include "app/tools/simple_entry/caret.h"
#include "engine/layout/asks.h"
#include "engine/score/measures/measure.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "support/bench.h"
#include "support/open_score.h"
#include "support/score_text.h"

namespace {

constexpr int16_t kMeasures = 500, kStaff = 7;
constexpr int kNotes = 600, kNotesBehindTheEnd = 100, kNotesInMeasure = 4;
constexpr double kFrame = 16;  // milliseconds

double press(uint16_t key) {
    const auto start = std::chrono::steady_clock::now();
    platform::robot::press_key(key);
    platform::run_waiting();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

void type(const std::string& view, TMXVIEW kind) {
    bench::open_orchestral_score(kMeasures);
    GetCurrentMusicView()->SetTmxView(kind);
    gSimpleEntryCursor.CaretMoveTo(kStaff, kMeasures + 1 - (kNotes - kNotesBehindTheEnd) / kNotesInMeasure,
                                   0);
    press(platform::kKeypad0Key + 5);  // quarters
    // The sounds load in the background before a person has found the first key.
    for (int ms = 0; ms < 500; ms += 50)
        std::this_thread::sleep_for(std::chrono::milliseconds(50)), platform::run_waiting();
    std::vector<double> times;
    for (int note = 0; note < kNotes; ++note) times.push_back(press("CDEFEDCB"[note % 8]));
    if (CountMeasures() <= kMeasures + kNotesBehindTheEnd / kNotesInMeasure)
        throw std::logic_error("The keys have not entered their notes.");

    const auto report = [&](const std::string& where, std::span<const double> some) {
        const std::string name = view + ": a note " + where;
        bench::report(name + ", mean", std::reduce(some.begin(), some.end()) / double(some.size()), kFrame);
        bench::report(name + ", worst", std::ranges::max(some), kFrame);
    };
    report("over others", std::span(times).first(kNotes - kNotesBehindTheEnd));
    report("behind the end", std::span(times).last(kNotesBehindTheEnd));
    Document::CloseAll();
}

void type_under_fretboards() {
    constexpr int kSheetMeasures = 16;
    std::string measures = "4/4", music = "\ntreble:";
    for (int m = 0; m < kSheetMeasures; ++m) {
        if (m) measures += " |", music += " |";
        music += " 4c5[C] 4c5[F#m7] 4c5[Bbmaj7] 4c5[G7]";
    }
    Document::OpenDocument({}, kNewFromDefaults);
    const support::Score score(measures + " | |" + music + "\nfretboards", GetActiveDocumentID());
    NewUpdateMusicView(kUpdateNow);
    press(platform::kKeypad0Key + 5);
    double worst = 0;
    for (int note = 0; note < 20; ++note) {
        gSimpleEntryCursor.CaretMoveTo(1, kSheetMeasures + 1, 0);
        worst = std::max(worst, press("CDEFG"[note % 5]));
    }
    bench::report("a note on a page with 64 fretboards, worst", worst, kFrame);
    Document::CloseAll();
}

BENCHES {
    InitApp();
    type("page view", kPageView);
    type("scroll view", kScrollingView);
    type_under_fretboards();
    ExitApp();
}

}  // namespace
