// What the meters of eight staves add to a frame while music plays.
#include <chrono>

#include "app/dialogs/items/items.h"
#include "app/mixer/strips/mixer.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/start_up.h"
#include "engine/store/undo/edits.h"
#include "platform/controls/drawn.h"
#include "platform/event_loop.h"
#include "support/bench.h"
#include "support/score_text.h"

namespace {

BENCHES {
    constexpr int kMeters = 8, kFrames = 100;
    constexpr int16_t kLevelMeter = 25;
    constexpr double kMost = 2;  // milliseconds
    InitApp();
    Document::OpenDocument({}, kNewFromDefaults);
    std::string text = "4/4 |";
    for (int staff = 0; staff < kMeters; ++staff) text += "\ntreble: 1c5 | 1c5";
    {
        const StUndoOff off;
        support::Score(text, GetActiveDocumentID());
    }
    Mixer::Show(true);
    platform::run_waiting();
    const auto start = std::chrono::steady_clock::now();
    for (int frame = 0; frame < kFrames; ++frame) {
        for (int16_t slot = 0; slot < kMeters; ++slot)
            item_as<platform::DrawnControl>(Mixer::the()->GetMixerTrack(slot)->dialog(), kLevelMeter)
                ->view()
                ->invalidate();
        platform::run_waiting();
    }
    const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
    bench::report("a frame of eight level meters", took.count() / kFrames, kMost);
    Document::CloseAll();
    ExitApp();
}

}  // namespace
