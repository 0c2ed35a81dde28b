// The playback cursor on 30 staves by 500 measures, from its move to the painted window.
#include "app/mixer/transport/cursor.h"

#include <algorithm>
#include <chrono>
#include <stdexcept>

#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/start_up.h"
#include "support/bench.h"
#include "support/open_score.h"

namespace {

void follow(const std::string& view, TMXVIEW kind) {
    constexpr int16_t kFirst = 450, kLast = 470;
    constexpr int kFramesInMeasure = 64;
    constexpr double kFrame = 16;  // milliseconds
    SetTmxView(kind);
    KC_NewPlaybackCursor cursor({kFirst, 0});
    double within = 0, entering = 0;
    for (int16_t measure = kFirst; measure <= kLast; ++measure) {
        for (int frame = 0; frame < kFramesInMeasure; ++frame) {
            const auto start = std::chrono::steady_clock::now();
            cursor.show_at({measure, kWholeNote * frame / kFramesInMeasure});
            if (cursor.shown().empty()) throw std::logic_error("The cursor doesn't show.");
            platform::run_waiting();
            const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
            if (frame > 0) within += took.count();
            if (frame == 0 && measure > kFirst) entering = std::max(entering, took.count());
        }
    }
    bench::report(view + ": a frame with the moving cursor, mean",
                  within / (kLast - kFirst + 1) / (kFramesInMeasure - 1), kFrame);
    bench::report(view + ": a frame that scrolls or turns the page, worst", entering);
}

BENCHES {
    InitApp();
    bench::open_orchestral_score(500);
    follow("page view", kPageView);
    follow("scroll view", kScrollingView);
    Document::CloseAll();
    ExitApp();
}

}  // namespace
