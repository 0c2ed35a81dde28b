// A person plays on a MIDI keyboard, to the click and to the other staves, and sees the notes written.
#include <algorithm>
#include <memory>
#include <utility>

#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/thru.h"
#include "app/midi/recording/backing.h"
#include "app/midi/recording/continuous_data.h"
#include "app/midi/recording/last_tempo.h"
#include "app/midi/recording/open_measure.h"
#include "app/midi/recording/settings.h"
#include "app/midi/recording/status_dialog.h"
#include "app/midi/recording/take.h"
#include "app/midi/recording/tapped_beat.h"
#include "app/mixer/transport/asks.h"
#include "app/mixer/transport/controls.h"
#include "app/mixer/transport/session.h"
#include "app/shell/current_view.h"
#include "app/shell/view_positions.h"
#include "app/tools/simple_entry/caret.h"
#include "app/tools/simple_entry/midi_entry.h"
#include "app/tools/simple_entry/selection.h"
#include "app/tools/simple_entry/view_state.h"
#include "engine/layout/update.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/run/clicks.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/reports/cell.h"
#include "engine/reports/highlights.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/undo/edits.h"
#include "engine/transcription/settings.h"
#include "engine/utility/message_box.h"
#include "engine/utility/scoped_value.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "texts/10232-why-nothing-is-recorded.h"
#include "texts/1800-recording-edits.h"
#include "texts/29620-recording.h"

namespace {

class Recording {
public:
    Recording(std::vector<INPUTMAP_INFO> inputs, MeasPointAndPass start)
        : start_(start), take_(std::move(inputs)) {}

    // Answers where the last notes stand.
    Take::Cell run() {
        Edit edit(kUndoRecording, TTID_SimpleEntry);
        {
            // Lines are broken anew at the end.
            const StValue lines_stay(RecalcGlobals.autoUpdate, uint8_t(0));
            const SaveTranscriptionSettings transcription;
            for (const INPUTMAP_INFO& input : take_.inputs())
                SetSmartMidiThruVirtChannel(input.staff, input.layer, input.channel);
            const bool misses_keyboard =
                !take_.inputs().empty() && !(gMIDISystem && gMIDISystem->IsInputConnected());
            session_.play(request(), misses_keyboard ? kNoKeyboardMessage : kRecordingMessage,
                          [this](const PlayRequest& run) { record(run); });
        }
        if (failed_ || !take_.last_written()) return {};
        if (RecalcGlobals.autoUpdate) Force_UpdateLayout(false);
        if (RecordingSync() == kRecordTempo) OfferLastTempo(take_.last_written());
        edit.end();
        NewUpdateMusicView(kUpdateSoon);
        const int16_t staff = take_.inputs().empty() ? int16_t() : take_.inputs()[0].staff;
        MoveToMeasure(staff, std::min(take_.last_written(), CountMeasures()));
        return take_.last_notes();
    }

private:
    PlayRequest request() const {
        const int16_t countoff = RecordingSync() == kOwnBeat ? GetRuntimeCountoffBars(true) : int16_t();
        return {.start = {start_.point.measure, 0},
                .startPass = start_.pass,
                .clicks = {.recording = true,
                           .clicking = GetRuntimeShouldBeClicking(true) || !FT_PLAYING,
                           .countoffMeasures = countoff,
                           .countoffPlaying = countoff > 0,
                           .beatCallback = true}};
    }

    void record(const PlayRequest& request) {
        const Beat::Heard heard = [this](ODU time, const MIDIPACKET& packet) { hear(time, packet); };
        ODU end;
        {
            std::unique_ptr<Beat> beat;
            if (IsBeatTapped())
                beat = std::make_unique<TappedBeat>(start_.point.measure);
            else
                beat = std::make_unique<Backing>(request, take_.inputs());
            if (!beat->is_ready()) return;
            if (gShowFlowtakeDialog) status_.DoModeless();
            wait([&] {
                beat->follow(take_, heard);
                write_until(beat->now());
            });
            if (failed_) return;
            beat->finish(take_, heard);
            end = beat->now();
        }
        if (keeps_rest_) take_.write_rest(end);
    }

    // Until a click or Ctrl+. comes; the program gets neither these nor any other keys and clicks.
    void wait(const std::function<void()>& work) {
        constexpr int kPeriod = 10;  // ms
        platform::Timer timer([&] {
            if (failed_ || stopped_) return;
            failed_ = true;  // and stays so after an exception
            work();
            failed_ = false;
        });
        timer.repeat(kPeriod);
        const auto keep = [this](const platform::Event& event) {
            using enum platform::EventKind;
            if (event.kind == mouse_down || (event.kind == key_down && event.command() && event.key == '.'))
                stopped_ = true, keeps_rest_ = !event.option();
            return true;
        };
        platform::run_until([this] { return failed_ || stopped_ || session_.has_ended() || take_.is_full(); },
                            keep);
        timer.stop();
        platform::run_until([] { return !platform::mouse_is_down(); }, keep);
    }

    void hear(ODU time, const MIDIPACKET& packet) {
        const bool is_note = packet.starts_note() || packet.ends_note();
        const bool is_tempo = packet.status == kMidiMeta && packet.data1 == MIDIPACKET::kTempoMeta;
        if (!is_note && !is_tempo && !gFlowCDRecordState.ContinuousDataMatch(packet)) return;
        if (!take_.hear(time, packet) || !packet.starts_note() || !FlowRefresh) return;
        const PlayedMeasure* measure = take_.at(time);
        if (!measure) return;
        if (!MSPEC::Exist(measure->measure) && Take::reach(measure->measure)) show(*measure);
        open_measure_.add(*measure, time, packet, take_.inputs());
    }

    void write_until(ODU now) {
        bool written = false;
        while (take_.write_finished(now)) written = true;
        if (written) NewUpdateMusicView(kUpdateSoon);
        const PlayedMeasure* measure = take_.at(now);
        if (!measure) return;
        if (FlowRefresh && (written || measure->start != shown_)) show(*measure);
        if (gShowFlowtakeDialog)
            status_.show(std::max((now - measure->start) / kQuarterNote, 0) + 1, take_.count_waiting_notes());
    }

    void show(const PlayedMeasure& measure) {
        shown_ = measure.start;
        open_measure_.forget_before(take_.first().start);
        open_measure_.show(measure, take_.inputs());
    }

    const MeasPointAndPass start_;
    PlaySession session_{PlaySession::kClickEnds};
    Take take_;
    OpenMeasure open_measure_{*GetCurrentMusicView()};
    FlowStatusDialog status_;
    std::optional<ODU> shown_;  // the start of the measure that is framed
    bool failed_ = false, stopped_ = false, keeps_rest_ = true;
};

// A tool has pointed to the cell.
std::optional<MeasPointAndPass> start_at_current_cell() {
    IMTRACKER cell;
    if (GetCurrentIMT(&cell) < 0) return {};
    if (cell.staff == kTapTempoStaff || gPlaySpecHandler.GetTapTempoStaffRecord() == kRecords)
        gPlaySpecHandler.SetTapTempoStaffRecord(cell.staff == kTapTempoStaff);
    if (cell.staff != kTapTempoStaff && SplitType != kSplitByChannel)
        gPlaySpecHandler.SetStaffRecord(PlaybackSlotOfStaff(cell.staff), true);
    return MeasPointAndPass{{cell.measure, 0}, 1};
}

bool have_one_metre(const std::vector<INPUTMAP_INFO>& inputs, int16_t measure) {
    return std::ranges::all_of(inputs, [&](const INPUTMAP_INFO& input) {
        return TIMESIG(input.staff, measure) == TIMESIG(inputs[0].staff, measure);
    });
}

void put_caret_behind_notes(const Take::Cell& cell) {
    TGRAF frame;
    frame.fetch_GHFRAME(cell.staff, cell.measure, cell.layer);
    ODU end;
    for (int16_t i = 0; const TENTRY* entry = frame.entry(i); ++i)
        if (entry->is_note()) end = std::max(end, entry->end());
    SimpleClearSelection(kKeepAsLast);
    gSimpleEntryCursor.WaitBehind(cell.staff, cell.measure, end);
    gSimpleEntryCursor.SetHideCaret(false);
}

}  // namespace

void EngageFlowtake(bool from_controls) {
    const auto start =
        from_controls ? std::optional(GetPlaybackControls()->range.current.place()) : start_at_current_cell();
    if (PlaySession::current() || GetPlaybackON() || !start || !GetCurrentMusicView()) return;
    std::vector<INPUTMAP_INFO> inputs = RecordedInputs();
    const auto refuse = [](int32_t why) { TmxMessageBox(nullptr, kExclamationSign, why); };
    if (inputs.empty() && RecordingSync() != kRecordTempo) return refuse(kNothingRecords);
    if (!have_one_metre(inputs, start->point.measure)) return refuse(kMetresDiffer);
    if (PlaybackControls* controls = GetPlaybackControls()) controls->range.SetCurrentMeasPoint(*start);
    EnterPlayedNotes(false);
    const StSimpleAction action;  // so that Undo and Redo move the caret too
    if (const Take::Cell last = Recording(std::move(inputs), *start).run(); last.measure)
        put_caret_behind_notes(last);
    PlaybackControls_AdjustContent();
}
