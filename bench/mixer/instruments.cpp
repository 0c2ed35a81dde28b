// The instrument list of 100 staves, up to the painted window.
#include <chrono>

#include "app/dialogs/items/items.h"
#include "app/mixer/instruments/list_window.h"
#include "app/shell/commands/commands.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/start_up.h"
#include "engine/store/undo/edits.h"
#include "platform/event_loop.h"
#include "platform/windows/windows.h"
#include "support/bench.h"
#include "support/score_text.h"

namespace {

void time_list(const std::string& name, const std::function<void()>& act) {
    constexpr double kFrame = 16;  // milliseconds
    platform::run_waiting();
    const auto start = std::chrono::steady_clock::now();
    act();
    platform::run_waiting();
    const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
    bench::report("instrument list of 100 staves: " + name, took.count(), kFrame);
}

BENCHES {
    InitApp();
    Document::OpenDocument({}, kNewFromDefaults);
    std::string text = "4/4 |";
    for (int staff = 0; staff < 100; ++staff) text += "\ntreble: 1c5 | 1c5";
    {
        const StUndoOff off;
        support::Score(text, GetActiveDocumentID());
    }
    DoMenuCommand(command("InsL"));
    UInstrumentListWindow& list = *GetInstrumentListWindow();
    auto& table = *item_as<platform::TableControl>(EDLG(platform::window_of_kind(11)), 19);
    list.SwitchView(UInstrumentListWindow::kInstruments);
    time_list("filled", [&] { list.SwitchView(UInstrumentListWindow::kStaves); });
    time_list("scrolled to its end", [&] { table.select_only(99); });
    time_list("a staff is muted",
              [] { gPlaySpecHandler.ToggleStaffMute(99, KC_PlaySpecHandler::kWholeStaff); });
    time_list("an undo of that", [&] { list.InitData(); });
    Document::CloseAll();
    ExitApp();
}

}  // namespace
