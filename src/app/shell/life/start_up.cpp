#include "app/shell/life/start_up.h"

#include <map>
#include <optional>
#include <vector>

#include "app/shell/commands/menu_bar.h"
#include "platform/event_loop.h"
#include "platform/windows/main_window.h"

namespace {

struct Step {
    std::function<void()> start;
    std::function<void()> end;
};

std::multimap<Stage, Step>& steps() {
    static std::multimap<Stage, Step> all;
    return all;
}

std::vector<const Step*> started;
std::optional<platform::MainWindow> main_window;

}  // namespace

StartUpStep::StartUpStep(Stage stage, std::function<void()> start, std::function<void()> end) {
    steps().emplace(stage, Step{std::move(start), std::move(end)});
}

void InitApp() {
    main_window.emplace();
    for (const auto& [stage, step] : steps()) {
        if (step.start) step.start();
        started.push_back(&step);
    }
    AdjustMenuBar();
    main_window->show();
}

void ExitApp() {
    for (; !started.empty(); started.pop_back())
        if (started.back()->end) platform::guarded(started.back()->end);
    main_window.reset();
    platform::forget_quit();
}
