#include <gmock/gmock.h>

#include <vector>

#include "engine/playback/midi/queues.h"

namespace {

using testing::ElementsAre;

MIDIPACKET key_at(int key, int32_t time = 0) {
    return MIDIPACKET::Message(0, kMidiNoteOn, uint8_t(key), 64, time);
}

std::vector<int> keys_taken(MidiQueue queue) {
    std::vector<int> keys;
    for (MIDIPACKET packet; DeQM(queue, packet, false);) keys.push_back(packet.data1);
    return keys;
}

TEST(MidiQueues, AFullRingRefusesOrDropsItsOldest) {
    EXPECT_FALSE(EnQM(kInputQueue, key_at(1), true));
    allocMIDI(kInputQueue, 4);
    for (int key : {1, 2, 3}) EXPECT_TRUE(Xmit(kInputQueue, key_at(key)));
    EXPECT_FALSE(Xmit(kInputQueue, key_at(4)));
    for (int key : {5, 6}) EXPECT_TRUE(EnQM(kInputQueue, key_at(key), true));
    MIDIPACKET peeked;
    EXPECT_TRUE(Rcv(peeked, true));
    EXPECT_THAT(keys_taken(kInputQueue), ElementsAre(3, 5, 6));

    for (auto [key, time] : {std::pair{1, 200}, {2, 100}, {3, 100}})
        EnQMInOrder(kInputQueue, key_at(key, time));
    EXPECT_THAT(keys_taken(kInputQueue), ElementsAre(2, 3, 1));
    freeMIDI(kInputQueue);
}

TEST(MidiQueues, ACaptureKeepsTheMusicAndDropsTheRest) {
    allocMIDI(kClickQueue, 4);
    std::deque<MIDIPACKET> list;
    {
        const StMidiCapture capture(list);
        MIDIPACKET placeholder;
        placeholder.status = kMidiClock, placeholder.data1 = 1;
        EXPECT_TRUE(Xmit(kMusicQueue, placeholder));
        EXPECT_TRUE(Xmit(kMusicQueue, key_at(1)));
        EXPECT_TRUE(Xmit(kClickQueue, key_at(2)));
    }
    EXPECT_TRUE(Xmit(kClickQueue, key_at(3)));
    EXPECT_THAT(list, ElementsAre(key_at(1)));
    EXPECT_THAT(keys_taken(kClickQueue), ElementsAre(3));
    freeMIDI(kClickQueue);
}

}  // namespace
