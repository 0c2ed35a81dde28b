#include "app/mixer/transport/controls.h"

#include <algorithm>

#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/mixer/transport/asks.h"
#include "app/mixer/transport/control_items.h"
#include "app/mixer/transport/lively.h"
#include "app/mixer/transport/session.h"
#include "app/shell/commands/commands.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/tool_asks.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/run/clicks.h"
#include "engine/playback/run/playback.h"
#include "engine/store/options/option_variables.h"
#include "engine/transcription/midi_files/options.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/docked.h"
#include "platform/event.h"
#include "platform/windows/windows.h"
#include "texts/131-playback-controls.h"

using transport::Place;

PlaybackControls::PlaybackControls(EDLG dialog) : range(dialog), performance(dialog), dialog_(dialog) {
    range.on_new_start = [this] {
        if (state_ == kStopped) range.SetCurrentMeasPoint(range.CalcStartingMeasPoint());
    };
    transport::Field* const tab_order[] = {
        &range.current.measure, &range.current.pass,   &performance.swing,
        &performance.tempo,     &performance.velocity, &range.start.measure,
        &range.start.pass,      &range.end.measure,    &range.end.pass};
    Target* before = &range.end.pass.target();
    for (transport::Field* field : tab_order) {
        field->target().previous = before;
        before = before->next = &field->target();
    }
}

void PlaybackControls::AdjustContent() {
    const DocumentWindow* window = GetSelectedDocumentWindow();
    const bool is_another =
        std::exchange(document_, window ? window->GetDocumentID() : int16_t(0)) != document_;
    if (!window) {
        range.show_nothing(), performance.show_nothing();
        transport::leave_fields();
        return SetButtonStates(kStopped);
    }
    if (state_ == kPlaying && !is_another) return;
    const Place start_before = range.start.place();
    range.show_document(), performance.show_document();
    CheckDlgButton(dialog_, transport::kExportRangeBox, g_bUseMeasRangeForMIDIExport);
    SetButtonStates(is_another ? kStopped : state_);
    if (is_another || range.start.place().point != start_before.point) range.on_new_start();
}

// ---- buttons

void PlaybackControls::DoPlayButton() {
    if (interrupt(Then::kPause)) return;
    if (!dialog_.window()->visible()) AdjustContent();  // closed, they follow nobody
    if (!DocumentInFront() || !transport::leave_fields()) return;
    if (state_ == kStopped && range.starts_in_view())
        range.SetCurrentMeasPoint(range.CalcStartingMeasPoint());
    if (!range.IsValid()) return;
    // The click or the key is over by then: the run must not stand on it. Nor on a dialog that opened in the
    // meantime: that one couldn't end before the music does.
    platform::post([] {
        PlaybackControls* controls = GetPlaybackControls();
        if (controls && DocumentInFront() && !PlaySession::current() && !GetPlaybackON() &&
            !platform::in_the_middle_of_something())
            controls->StartPlay();
    });
}

void PlaybackControls::DoStopButton() {
    if (interrupt(Then::kStop)) return;
    SetButtonStates(kStopped);
    RewindToBeginning();
}

// The current point is replaced first, so that a wrong pass in it is no reason to refuse.
void PlaybackControls::RewindToBeginning() {
    const bool plays = interrupt(Then::kPlayOn);
    if (!transport::leave_fields()) return;
    range.SetCurrentMeasPoint(range.CalcStartingMeasPoint());
    if (!plays) range.IsValid();
}

void PlaybackControls::FastForwardToEnd() {
    if (interrupt(Then::kStay) || range.IsValid()) range.SetCurrentMeasPoint(range.CalcEndingMeasPoint());
}

void PlaybackControls::go_to(Place place, bool move_movie) {
    interrupt(Then::kPlayOn);
    range.SetCurrentMeasPoint(place, move_movie);
}

void PlaybackControls::DoRecordButton() {
    if (interrupt(Then::kStop) || !DocumentInFront() || !transport::leave_fields() || !range.IsValid())
        return;
    platform::post([] {
        if (GetPlaybackControls() && DocumentInFront()) EngageFlowtake(true);
    });
}

void PlaybackControls::step(int measures) {
    if (interrupt(Then::kPlayOn) || transport::leave_fields()) range.step(range.current, measures);
}

void PlaybackControls::step_while_held(int measures) {
    constexpr int kFirstTicks = 30;
    held_step_ = measures, step_ticks_ = kFirstTicks;
    step_again();
}

void PlaybackControls::step_again() {
    constexpr int kFasterBy = 10, kFewestTicks = 5;
    if (!platform::mouse_is_down() || !transport::leave_fields()) return;
    step(held_step_);
    stepping_.once(step_ticks_ * 1000 / 60);
    step_ticks_ = std::max(step_ticks_ - kFasterBy, kFewestTicks);
}

// False while nothing plays. The current point stays where the music is now.
bool PlaybackControls::interrupt(Then then) {
    if (state_ != kPlaying || !PlaySession::current()) return false;
    UpdateCurrentMeasPoint();
    then_ = then;
    PlaySession::current()->interrupt();
    return true;
}

void PlaybackControls::SetButtonStates(PlaySetting state) {
    using namespace transport;
    constexpr const char* kPictures[] = {"play.svg", "pause.svg", "play-on.svg"};
    state_ = state;
    // An item that is dimmed would hand the keys on to a button, which would take the space bar.
    if (state == kPlaying) KillFocus(dialog_), leave_fields();
    const bool has_document = document_ != 0, rests = has_document && state != kPlaying;
    platform::set_icon(*GetDlgItem(dialog_, kPlayButton), kPictures[state]);
    for (int16_t item = 1; item <= GetNumDlgItems(dialog_); ++item) {
        const bool moves = item >= kRewindButton && item <= kToEndButton;
        const bool of_tempo = item >= kBeatPopup && item <= kTempoField + 1;
        const bool counts = item == kCurrentField;  // and is to be read while the music plays
        EnableDlgItem(dialog_, item,
                      moves || counts ? has_document : rests && (!of_tempo || state == kStopped));
    }
    EnableDlgItem(dialog_, kRecordButton, has_document && !GetPartVoicingIsActive());
    if (rests) performance.CheckDependencies();
}

// ---- playing

void PlaybackControls::StartPlay() {
    constexpr int kCounterPeriod = 50;  // ms
    struct AtTheEnd {
        PlaybackControls& controls;
        ~AtTheEnd() {
            if (controls.state_ == kPlaying) controls.SetButtonStates(kStopped);
        }
    } const at_the_end{*this};

    const PlaySession session(PlaySession::kClicksWork);
    const LivelyPerformance lively;
    platform::Timer counter([this] { UpdateCurrentMeasPoint(); });
    counter.repeat(kCounterPeriod);
    SetButtonStates(kPlaying);
    while (PlayLoop()) {
    }
    if (state_ != kPlaying) return;  // another document has come to the front
    SetButtonStates(then_ == Then::kPause ? kPaused : kStopped);
    if (then_ == Then::kStop) range.SetCurrentMeasPoint(range.CalcStartingMeasPoint());
}

// One run; true when another one follows.
bool PlaybackControls::PlayLoop() {
    const Place from = range.current.place(), behind = range.CalcEndingMeasPoint(),
                last = range.last_played();
    then_ = Then::kStay;
    if (from.point.measure == behind.point.measure && from.point >= behind.point && from.pass == behind.pass)
        return false;

    then_ = Then::kFollowMusic;
    PlaySession& session = *PlaySession::current();
    session.play({.start = from.point,
                  .startPass = from.pass,
                  .end = last.point,
                  .endPass = last.pass,
                  .clicks = {.clicking = GetRuntimeShouldBeClicking(false),
                             .countoffMeasures = GetRuntimeCountoffBars(false),
                             .countoffPlaying = CountoffWhenPlaying,
                             .beatCallback = true}},
                 kPlayingHint);
    if (then_ == Then::kPlayOn)
        platform::run_until([&] { return !platform::mouse_is_down() || session.has_ended(); });
    if (then_ == Then::kFollowMusic || session.has_ended()) then_ = Then::kStop;
    return then_ == Then::kPlayOn;
}

void PlaybackControls::UpdateCurrentMeasPoint() {
    if (then_ != Then::kFollowMusic || !GetPlaybackON() || range.current.measure.has_keys()) return;
    if (const MidiPlace place = etimeMIDI(kMusicQueue); place.measure)
        range.SetCurrentMeasPoint({{place.measure, 0}, std::max<int16_t>(place.pass, 1)}, false);
}
