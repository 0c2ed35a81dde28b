// What a recording shows in 30 staves by 500 measures, each up to the painted window.
#include <algorithm>
#include <chrono>

#include "app/midi/recording/open_measure.h"
#include "app/midi/recording/take.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/start_up.h"
#include "app/shell/view_positions.h"
#include "engine/layout/update.h"
#include "engine/store/undo/edits.h"
#include "engine/transcription/settings.h"
#include "engine/utility/scoped_value.h"
#include "platform/event_loop.h"
#include "support/bench.h"
#include "support/open_score.h"

namespace {

constexpr double kFrame = 16;  // milliseconds

double worst(double before, const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    platform::run_waiting();
    const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
    return std::max(before, took.count());
}

BENCHES {
    InitApp();
    bench::open_orchestral_score(500);
    {
        constexpr int16_t kFirst = 450, kLast = 470;
        const StValue lines_stay(RecalcGlobals.autoUpdate, uint8_t(0));
        const SaveTranscriptionSettings transcription;
        const Edit never_ended(kUndoNameSystem);
        const std::vector<INPUTMAP_INFO> inputs{{.staff = 1}};
        Take take(inputs);
        OpenMeasure open(*GetCurrentMusicView());
        double key = 0, written = 0;
        for (int16_t measure = kFirst; measure <= kLast; ++measure) {
            take.expect(measure, take.expects_nothing() ? ODU() : take.last().end);
            const PlayedMeasure played = take.first();
            open.show(played, inputs);
            platform::run_waiting();
            for (int beat = 0; beat < 4; ++beat) {
                const ODU time = played.start + kQuarterNote * beat;
                const MIDIPACKET down = MIDIPACKET::Message(0, kMidiNoteOn, uint8_t(60 + beat), 64);
                key = worst(key, [&] { take.hear(time, down), open.add(played, time, down, inputs); });
                take.hear(time + kQuarterNote / 2, MIDIPACKET::Message(0, kMidiNoteOff, down.data1));
            }
            written = worst(written, [&] {
                take.write_finished(played.end + kQuarterNote);
                NewUpdateMusicView(kUpdateSoon);
            });
        }
        bench::report("recording: from a packet to its notehead, worst", key, kFrame);
        bench::report("recording: from a measure's end to its notation, worst", written, kFrame);
    }
    Document::CloseAll();
    ExitApp();
}

}  // namespace
