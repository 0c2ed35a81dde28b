// Everything that makes or hears sound, at once and again and again. `make threads` watches over the memory
// that its threads share.
#include <gmock/gmock.h>

#include <stop_token>
#include <thread>

#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/thru.h"
#include "app/shell/documents/document.h"
#include "engine/playback/midi/audition.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/run/play_state.h"
#include "engine/playback/run/playback.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/records/callbacks.h"
#include "engine/store/current_document.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/scoped_value.h"
#include "platform/clock_thread.h"
#include "platform/event_loop.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/score_text.h"
#include "support/sound_server.h"

namespace {

// Strikes keys on a thread of its own, as a port does.
class Player {
public:
    explicit Player(MIDI_IN_DEV& keyboard)
        : thread_([&keyboard](const std::stop_token& stop) {
              for (uint8_t key = 40; !stop.stop_requested(); key = key == 80 ? 40 : key + 1)
                  for (const uint8_t velocity : {64, 0}) {
                      keyboard.ReceivePacket(MIDIPACKET::Message(0, kMidiNoteOn, key, velocity));
                      std::this_thread::sleep_for(std::chrono::milliseconds(3));
                  }
          }) {}

private:
    std::jthread thread_;
};

TEST(AllAtOnce, PlaysStopsAuditionsMovesLevelsAndReceives) {
    const support::SoundServer server;
    support::Program program;
    Document::OpenDocument({}, kNewFromDefaultFile);
    {
        const StUndoOff off;
        support::Score("4/4 | | |\ntreble: 8c5 8d5 8e5 8f5 8g5 8a5 8b5 8c6 | 1c5 | 1d5 | 1e5",
                       CurrOrvenaDocClass::CurrentOrvenaDocument);
    }
    program.choose(platform::command("ToSE"));
    support::Recording recording;
    MIDI_IN_DEV keyboard(*gMIDISystem, "", 4, 0);
    SetMidiThruType(kThruOnFixedChannel);
    {
        const Player player(keyboard);
        platform::Timer person([level = 0]() mutable {
            gPlaySpecHandler.SetStaffVolLevel(0, int16_t(level = (level + 7) % 128));
            gPlaySpecHandler.ToggleStaffMute(0, KC_PlaySpecHandler::kWholeStaff);
            PlayState.GetPlaybackVolumeLevel(0, 0);
        });
        static int64_t end;
        const StValue<bool (*)()> stops(OrvenaCallBacks.stopsPlaying,
                                        [] { return platform::monotonic_ms() > end; });
        for (int round = 0; round < 4; ++round) {
            ASSERT_TRUE(AllocInternalSound());
            person.repeat(5);
            end = platform::monotonic_ms() + 300 + 150 * round;
            playback({});
            person.stop();
            FreeInternalSound();
            program.type("A");
            program.choose(round % 2 ? platform::command("ISSs") : platform::command("ISQt"));
        }
    }
    program.choose(platform::command("NtOf"));
    UOrvenaMidiPlayer::DestroyInstance();
    EXPECT_TRUE(recording.falls_silent());
}

}  // namespace
