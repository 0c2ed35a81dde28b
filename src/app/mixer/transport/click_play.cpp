#include "app/mixer/transport/click_play.h"

#include <algorithm>
#include <optional>
#include <ranges>

#include "app/devices/movie/movie_window.h"
#include "app/mixer/transport/session.h"
#include "app/mixer/transport/space_bar.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/shell/view/asks.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/run/clicks.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "texts/10010-waiting-for-a-click.h"

namespace {

class StMovieLeftOut {
public:
    ~StMovieLeftOut() { SetMovieSync(was_synced_); }

private:
    const bool was_synced_ = SetMovieSync(false);
};

}  // namespace

bool PlaybackPoint::SpacebarPlaybackHitTest(EHPOINT place) {
    *this = {};
    IMTRACKER cell;
    if (HardPointToIMT(place, &cell) >= 0) {
        // Not the system's own list: what it hides plays again further on.
        measure = cell.measure, staffList = GetCurrentEPagePtr()->staffList;
        return true;
    }
    if (GetClosestIMT(place, &cell) < 0) return false;
    const DUNIT x = place.h - GetCurrentMusicView()->CalcMusicOrigin().h;
    measure = x < cell.GetHardLeft() || x > cell.GetHardRight() ? int16_t(1) : cell.measure;
    return true;
}

void PLAY_now(int16_t staff, int16_t start_measure, int16_t end_measure, uint16_t staves,
              bool keep_scrolling) {
    if (PlaySession::current()) return;
    PlaySession session(PlaySession::kClickEnds);
    const StValue scrolling(ScrollingPlaybackOverride, ScrollingPlaybackOverride && keep_scrolling);
    const StMovieLeftOut no_movie;
    std::optional<Edit> never_ended;
    if (staff) {
        INSTUSED slot;
        if (!GetIUSlotFromInst(staves, staff, kAnyTrack, &slot)) return;
        never_ended.emplace(kUndoNameSystem, kNoTool, true);
        DeleteIUList(staves = kTemporaryStaves, true);
        slot.Save(kTemporaryStaves, -1, false);
    }
    session.play({.start = {start_measure, 0}, .end = {end_measure, 0}, .staves = staves},
                 kPlayingUntilClick);
}

bool ClickPlay(EHPOINT place) {
    transport::spend_space_on_click();
    PlaybackPoint point;
    if (!point.SpacebarPlaybackHitTest(place)) return false;
    // Not on top of the click: the view may be closed while the music plays.
    if (platform::track_mouse([](const platform::Event&) {}))
        platform::post([point] { PLAY_now(point, false); });
    return true;
}

// ---- the notes under the mouse

void PLAY_CURSOR_TGF::UnPlayEntry() {
    if (keys.empty()) return;
    for (const uint8_t key : keys | std::views::reverse)
        Xmit(kSendAtOnce, MIDIPACKET::Message(channel, kMidiNoteOff, key, 0));
    keys.clear();
    XmitEmpty(true);
}

int16_t GetPlayCursor() {
    constexpr int16_t kListening = 161, kSounding = 162;
    if (PlayCursor.frames.empty()) return 0;
    const bool sounds =
        std::ranges::any_of(PlayCursor.frames, [](const auto& frame) { return !frame.keys.empty(); });
    return sounds ? kSounding : kListening;
}

void TurnOffPlayCursor() {
    std::ranges::for_each(PlayCursor.frames, &PLAY_CURSOR_TGF::UnPlayEntry);
    if (std::exchange(PlayCursor.midiEngaged, false)) stopMIDI();
    if (!std::exchange(PlayCursor.frames, {}).empty()) CurrentTool().DoInitMidi();
}
