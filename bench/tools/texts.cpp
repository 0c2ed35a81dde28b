// Typing, dragging and nudging texts on 30 staves by 500 measures, until it is on the screen.
#include <algorithm>
#include <chrono>
#include <stdexcept>

#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/start_up.h"
#include "app/shell/music_view.h"
#include "app/tools/selection_table.h"
#include "app/tools/text/open_text.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "support/bench.h"
#include "support/open_score.h"

namespace {

namespace robot = platform::robot;

void report_worst_act(const std::string& name, const std::function<void(int)>& act) {
    constexpr int kActs = 40;
    constexpr double kLimit = 16;  // milliseconds
    using Clock = std::chrono::steady_clock;
    Clock::time_point last;
    double worst = 0;
    // One after the other, also within the loop of a drag.
    std::function<void(int)> next = [&](int i) {
        GetCurrentMusicView()->paint_now();
        if (i > 0)
            worst = std::max(worst, std::chrono::duration<double, std::milli>(Clock::now() - last).count());
        last = Clock::now();
        act(i < kActs ? i : -1);
        if (i < kActs) platform::post([&next, i] { next(i + 1); });
    };
    platform::post([&] { next(0); });
    platform::run_waiting();
    bench::report(name + ", worst", worst, kLimit);
}

void edit_texts(const std::string& name, TMXVIEW kind) {
    bench::open_orchestral_score(500);
    MusicView& view = *GetCurrentMusicView();
    view.SetTmxView(kind);
    SetCurrentTool(TTID_Text);
    const platform::Point place{view.width() / 2, 120};
    const auto open = [&](const std::string& text) {
        robot::click(view, place, platform::kShift, 2);
        robot::commit(text);
        platform::run_waiting();
        if (!IsTextOpen()) throw std::logic_error("No text has opened.");
    };

    std::string many;
    while (many.size() < 10'000) many += "Sixty letters or so stand in each of the lines of this text.\n";
    open(many);
    robot::press_key(platform::kHomeKey, platform::kCommand);
    report_worst_act(name + ": a letter in a block of 10,000", [](int) { robot::type(U"a"); });
    robot::press_key('A', platform::kCommand);
    robot::type(U"Lento");
    robot::press_key(platform::kEscapeKey);
    report_worst_act(name + ": a nudge of a text", [](int) { robot::press_key(platform::kUpKey); });

    const platform::Point handle = ToViewPoint(SelectTable().selected().front().GetDevicePoint());
    robot::press(view, handle);
    report_worst_act(name + ": a step of a text's drag", [&](int i) {
        i < 0 ? robot::release(view, handle) : robot::move(view, {handle.x + 5 + i, handle.y});
    });
    Document::CloseAll();
}

BENCHES {
    InitApp();
    edit_texts("page view", kPageView);
    edit_texts("scroll view", kScrollingView);
    ExitApp();
}

}  // namespace
