// One frame of the whole window while a person scrolls, zooms and edits a score of 30 staves by 500 measures.
#include <functional>
#include <utility>

#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/shell/view_positions.h"
#include "engine/score/pages/pages.h"
#include "platform/event_loop.h"
#include "platform/windows/main_window.h"
#include "support/bench.h"
#include "support/open_score.h"
#include "support/orchestra.h"

namespace {

constexpr int16_t kMeasures = 500, kMiddle = 250;
constexpr double kFrame = 16;  // milliseconds

// Counts from 0 up to the end and down again.
int to_and_fro(int frame, int end) { return std::abs((frame + end) % (2 * end) - end); }

void frames(const std::string& name, TMXVIEW kind, int16_t percent,
            std::function<void(MusicView&, int frame)> act) {
    static const void* prepared = nullptr;
    const std::string title =
        (kind == kPageView ? "page view " : "scroll view ") + std::to_string(percent) + "%: " + name;
    const auto frame = std::make_shared<int>(0);
    bench::measure(
        title,
        [=] {
            MusicView& view = *GetCurrentMusicView();
            if (std::exchange(prepared, frame.get()) != frame.get()) {
                view.SetTmxView(kind);
                view.Scale(percent);
                view.Home(false);
                MoveToMeasure(1, kMiddle);
            }
            act(view, ++*frame);
            platform::run_waiting();
        },
        kFrame);
}

void edit(MusicView&, int) {
    bench::change_a_note(kMiddle);
    NewUpdateMusicView(kUpdateNow);
}

BENCHES {
    (new platform::MainWindow)->show();  // it stays until the program ends, and so does the document
    bench::open_orchestral_score(kMeasures);
    for (const int16_t percent : {50, 100}) {
        for (const TMXVIEW kind : {kPageView, kScrollingView}) {
            if (percent == 100 || kind == kScrollingView)
                frames("scroll down", kind, percent,
                       [](MusicView& view, int frame) { view.SetVerticalOffset(4 * to_and_fro(frame, 15)); });
            frames("zoom by the wheel", kind, percent, [percent](MusicView& view, int frame) {
                view.ZoomAround(percent + 5 * to_and_fro(frame, 20), {400, 300});
            });
            frames("edit a note", kind, percent, edit);
        }
        frames("scroll sideways", kScrollingView, percent,
               [](MusicView& view, int frame) { view.PixelScroll(frame / 200 % 2 ? -20 : 20, 0); });
        frames("drag the thumb", kScrollingView, percent,
               [](MusicView& view, int frame) { view.SetCurrentMeasure(1 + 4 * to_and_fro(frame, 100)); });
    }
    frames("turn to a kept page", kPageView, 100,
           [](MusicView& view, int frame) { view.SetCurrentPage(1 + to_and_fro(frame, 5)); });
    frames("turn to a new page", kPageView, 100,
           [](MusicView& view, int frame) { view.SetCurrentPage(1 + frame % CountPages()); });
}

}  // namespace
