// From the start to the wizard's first page, and from Finish to music on the screen.
#include <chrono>

#include "app/dialogs/answers.h"
#include "app/settings/config_file.h"
#include "app/setup/score/new_score.h"
#include "app/setup/wizard/wizard_commands.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/open_requests.h"
#include "app/shell/life/start_up.h"
#include "support/bench.h"

namespace {

using Clock = std::chrono::steady_clock;

double since(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

void finish(size_t staves, int16_t measures, double limit_ms) {
    const InstrumentCatalogue catalogue(GetComponentHFile(kInstrumentsFileName));
    ScorePlan plan;
    plan.texts.title = "Octet";
    plan.instruments = catalogue.instruments_of("Woodwinds");
    plan.instruments.resize(staves);
    plan.settings = {{kMetre3_4}, {2}, {.on = true, .text = {}}, {.on = true}, measures};
    const auto start = Clock::now();
    OpenPlannedScore(catalogue, plan);
    platform::run_waiting();
    bench::report(
        "Finish to music, " + std::to_string(staves) + " staves by " + std::to_string(measures) + " measures",
        since(start), limit_ms);
    Document::CloseAll();
}

}  // namespace

BENCHES {
    const auto start = Clock::now();
    InitApp();
    const DialogScripts person({[&](EDLG wizard) {
        platform::run_waiting();
        bench::report("the start to the wizard's first page", since(start), 300);
        press(wizard, 2);
    }});
    BeginWork({});
    platform::run_waiting();
    finish(8, 31, 150);
    finish(6, 1000, 1500);
    ExitApp();
}
