// In the score the space bar plays when it is released without a click between, and pauses when pressed.
//
// On a busy machine the display can tell a repeat of a held key as a release and a press with the same time.
#include "app/mixer/transport/space_bar.h"

#include <optional>
#include <utility>

#include "app/mixer/transport/controls.h"
#include "app/mixer/transport/session.h"
#include "app/shell/life/start_up.h"
#include "app/shell/playback_asks.h"
#include "platform/event.h"
#include "platform/windows/windows.h"

namespace {

constexpr uint32_t kTicksBeforeRepeats = 9;
constexpr int kWaitForRepeat = 60;  // ms

bool space_will_play = false;
uint32_t space_pressed_at = 0;
std::optional<uint32_t> doubtful_release_at;
std::optional<platform::Timer> release_is_sure;

void play_if_wanted() {
    if (std::exchange(space_will_play, false)) GetPlaybackControls()->DoPlayButton();
}

void release_space(const platform::Event& key) {
    if (key.time - space_pressed_at < kTicksBeforeRepeats) return play_if_wanted();
    doubtful_release_at = key.time;
    release_is_sure->once(kWaitForRepeat);
}

void press_space() {
    PlaybackControls& controls = *GetPlaybackControls();
    if (!PlaySession::current())
        space_will_play = true;
    else if (controls.GetPlayButtonState() == kPlaying)
        controls.DoPlayButton();
    else
        StopPlayback();
}

const StartUpStep kSpaceBarTimer(
    Stage::kPalettes, [] { release_is_sure.emplace(play_if_wanted); }, [] { release_is_sure.reset(); });

}  // namespace

bool transport::is_plain_space(const platform::Event& key) {
    return key.key == platform::kSpaceKey && !key.shift() && !key.option() && !key.command();
}

bool transport::is_new_press(const platform::Event& space) {
    if (space.kind != platform::EventKind::key_down) return false;
    release_is_sure->stop();
    if (const auto released = std::exchange(doubtful_release_at, {}); released && space.time - *released <= 1)
        return false;
    space_pressed_at = space.time;
    return true;
}

void transport::spend_space_on_click() { space_will_play = false; }

bool OfferKeyToPlayback(const platform::Event& key) {
    if (key.key != platform::kSpaceKey) return false;
    if (!transport::is_plain_space(key)) return space_will_play = false;
    if (key.kind == platform::EventKind::key_up) release_space(key);
    if (transport::is_new_press(key)) press_space();
    return true;
}
