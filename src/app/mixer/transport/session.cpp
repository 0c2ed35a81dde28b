#include "app/mixer/transport/session.h"

#include <utility>

#include "app/devices/midi/midi_system.h"
#include "app/shell/commands/menu_bar.h"
#include "app/shell/current_tool.h"
#include "app/shell/message_bar.h"
#include "app/shell/palettes/palette_windows.h"
#include "app/shell/playback_asks.h"
#include "app/shell/view/asks.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/lock.h"
#include "engine/records/callbacks.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/windows/windows.h"
#include "texts/131-playback-controls.h"

namespace {

PlaySession* the_session = nullptr;
std::function<void()> after_session;

bool works_while_music_plays(const platform::Window& window) {
    constexpr int16_t kInstrumentList = 11, kControls = 12, kMixer = 18, kMovie = 19;
    if (!window.is_palette()) return !window.is_document();
    return window.kind() == kInstrumentList || window.kind() == kControls || window.kind() == kMixer ||
           window.kind() == kMovie;
}

// The outputs of one run. The internal sound follows no clock from outside.
class RunOutputs {
public:
    RunOutputs() {
        if (own_click_) OpenInternalClickSound();
        if (!allocated_) return;
        InitInternalSound();
        if (sync_ == kSyncToClock || sync_ == kSyncToTimeCode || sync_ == kSyncToTaps) set_sync(kSyncNone);
    }
    ~RunOutputs() {
        set_sync(sync_);
        if (allocated_) FreeInternalSound();
        if (own_click_) CloseInternalClickSound();
    }

    bool are_heard() const {
        return internal_ ? allocated_ : gMIDISystem && gMIDISystem->IsOutputConnected();
    }

private:
    static void set_sync(PlaySyncMode mode) {
        const MidiLock lock;
        MidiSyncMode = mode;
    }

    const bool internal_ = GetInternalSpeakerPlayback();
    const bool allocated_ = internal_ && AllocInternalSound();
    const bool own_click_ = ClickSourceType == kClickFromProgram;
    const PlaySyncMode sync_ = MidiSyncMode;
};

}  // namespace

PlaySession::PlaySession(Clicks clicks)
    : clicks_(clicks),
      started_in_(platform::active_window()),
      document_(CurrOrvenaDocClass::CurrentOrvenaDocument),
      gate_(std::bind_front(&PlaySession::keeps_from, this)),
      stop_check_(OrvenaCallBacks.stopsPlaying, [] { return the_session->interrupted_; }) {
    CurrentTool().DoClickPlayPrepare();
    TurnOffPlayCursor();
    the_session = this;
    AdjustMenuBar();
    RefreshPalettes();
    notices::play_session_changed();
}

PlaySession::~PlaySession() {
    the_session = nullptr;
    platform::guarded([] {
        AdjustMenuBar();
        RefreshPalettes();
        notices::play_session_changed();
        HardResetMessage();
        CurrentTool().DoClickPlayDone();
    });
    if (after_session) platform::post(std::exchange(after_session, {}));
}

PlaySession* PlaySession::current() { return the_session; }

void PlaySession::play(PlayRequest request, int32_t message, const Performer& perform) {
    interrupted_ = ended_;
    const RunOutputs outputs;
    if (interrupted_) return;  // while the sounds were loaded
    const PLAYDEFS defaults = LoadPlayDefs();
    request.expressions = ExpressionState(defaults.expressionState);
    request.performanceFlags = defaults.flags & kPerformanceFlags;
    request.midiData = defaults.flags & kPlaysMidiData;
    request.tempoChanges = defaults.flags & kPlaysTempoChanges;
    request.sendPatches = GetSendPatchesBeforePlay(&defaults, true);
    request.adjustPickup = true;
    HardMessage(outputs.are_heard() ? message : kPlayingWithoutOutput);
    perform(request);
}

void PlaySession::interrupt() {
    interrupted_ = true;
    platform::wake();
}

void PlaySession::end() {
    ended_ = true;
    interrupt();
}

bool PlaySession::has_ended() const {
    return ended_ || platform::quitting() || document_ != CurrOrvenaDocClass::CurrentOrvenaDocument;
}

// Keys that are typed into a document come to the key router, which knows of playback.
bool PlaySession::keeps_from(const platform::Window* window, bool in_content, const platform::Event& event) {
    using enum platform::EventKind;
    if (!window) return false;
    if (event.kind == key_down || event.kind == key_repeat || event.kind == key_up)
        return window->is_palette() && !works_while_music_plays(*window) && !event.command();
    if (window == platform::front_document() && !in_content) return false;  // it can be closed
    if (clicks_ == kClickEnds && event.kind == mouse_down &&
        (window->is_document() || window->is_palette() || window == started_in_))
        return end(), true;
    return !works_while_music_plays(*window);
}

bool GetPlaybackIsActive() { return the_session != nullptr; }

void StopPlayback() {
    if (the_session) the_session->end();
}

bool PutOffUntilPlaybackEnds(std::function<void()> call) {
    if (!the_session) return false;
    after_session = std::move(call);
    StopPlayback();
    return true;
}
