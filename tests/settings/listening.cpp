// The dialogs in which a person plays a value instead of typing it.
#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/settings/choosers/listen_dialogs.h"
#include "engine/playback/midi/queues.h"
#include "support/program.h"

namespace {

MIDIPACKET key(uint8_t key, uint8_t velocity = 80) {
    return MIDIPACKET::Message(2, kMidiNoteOn, key, velocity);
}

DialogScripts::Script play(std::vector<MIDIPACKET> packets) {
    return [packets](EDLG) {
        for (const MIDIPACKET& packet : packets) EnQM(kInputQueue, packet, false);
    };
}

TEST(Listening, EachDialogWaitsForWhatItsCallerNeeds) {
    const support::Program program;
    const MIDIPACKET clock = MIDIPACKET::Message(kEveryChannel, kMidiClock, 0), release = key(50, 0);
    const DialogScripts scripts({
        play({clock, release}),
        play({clock, release, key(60)}),
        play({key(60), key(60, 0), key(48)}),
        play({key(72), key(60)}),
        [](EDLG dialog) { press(dialog, 2); },
    });
    EXPECT_EQ(ListenMIDIEvent(nullptr), release);
    EXPECT_EQ(ListenMIDINote(nullptr), key(60));
    EXPECT_EQ(ListenHandWidth(nullptr), 12);
    EXPECT_EQ(ListenFilter(nullptr), std::pair(key(72), key(60)));
    EXPECT_FALSE(ListenMIDINote(nullptr, kListenForStringChannel));
    uint16_t slots, waiting;
    EXPECT_FALSE(reportMQ(kInputQueue, slots, waiting));
}

}  // namespace
