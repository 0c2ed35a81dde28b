// Typing, dragging and nudging texts and lyrics on 30 staves by 500 measures, until it is on the screen.
#include <algorithm>
#include <chrono>
#include <stdexcept>

#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/start_up.h"
#include "app/shell/music_view.h"
#include "app/tools/lyrics/assignments.h"
#include "app/tools/lyrics/open_syllable.h"
#include "app/tools/selection_table.h"
#include "app/tools/text/open_text.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/records/text_kinds.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/edits.h"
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

// A syllable under each note of the first four staves.
void sing_on_four_staves() {
    const StUndoOff off;
    for (int16_t staff = 1; staff <= 4; ++staff) {
        int32_t entry = 0, last = 0;
        GetFramesEntryBounds(staff, 1, 0, entry, last);
        std::string text;
        for (int16_t syllable = 1; entry; entry = HENTRY(entry).next) {
            if (!(HENTRY(entry).flags & kNoteEntry)) continue;
            text += syllable % 3 ? "la-" : "la ";
            AssignSyllable(entry, {kVerseTag, staff}, LyricData{.syllable = syllable++});
        }
        put_text(kVerseText, uint16_t(staff), text);
    }
    UpdateHyphensAndWordExtensions(true, true, 0, true);
    ApplyAutomaticSpacing(1, CountMeasures(), 0);
    GetCurrentMusicView()->Redraw();
}

void type_lyrics(const std::string& name, TMXVIEW kind) {
    bench::open_orchestral_score(500);
    MusicView& view = *GetCurrentMusicView();
    view.SetTmxView(kind);
    sing_on_four_staves();
    SetCurrentTool(TTID_Lyric);
    int32_t first = 0, last = 0;
    GetFramesEntryBounds(1, 1, 0, first, last);
    OpenOnPageEdit(1, 1, first);
    if (!GetOnPageText()) throw std::logic_error("No syllable has opened.");
    report_worst_act(name + ": a letter in a syllable",
                     [](int i) { i % 2 ? robot::press_key(platform::kBackspaceKey) : robot::type(U"a"); });

    constexpr int kSyllables = 200;
    double sum = 0, worst_turn = 0;
    for (int i = 0; i < kSyllables; ++i) {
        robot::type(U"word");
        platform::run_waiting();
        view.paint_now();
        const auto shown = std::pair(view.GetCurrentPage(), view.GetCurrentMeasure());
        const auto start = std::chrono::steady_clock::now();
        robot::type(U" ");
        platform::run_waiting();
        view.paint_now();
        const double ms =
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
        sum += ms;
        if (shown != std::pair(view.GetCurrentPage(), view.GetCurrentMeasure()))
            worst_turn = std::max(worst_turn, ms);
    }
    bench::report(name + ": a space that stores a syllable", sum / kSyllables, 16);
    bench::report(name + ": such a space at a page turn, worst", worst_turn, 32);

    const platform::Point arrow{8, double(LyricBaseLine.HardBaseLinePos())};
    robot::press(view, arrow);
    report_worst_act(name + ": a step of the baseline's drag", [&](int i) {
        i < 0 ? robot::release(view, arrow) : robot::move(view, {arrow.x, arrow.y + 5 + i});
    });
    Document::CloseAll();
}

BENCHES {
    InitApp();
    edit_texts("page view", kPageView);
    edit_texts("scroll view", kScrollingView);
    type_lyrics("page view", kPageView);
    type_lyrics("scroll view", kScrollingView);
    ExitApp();
}

}  // namespace
