#pragma once

#include "engine/playback/packets/packet_queue.h"
#include "engine/playback/run/play_state.h"
#include "engine/playback/time/repeat_order.h"
#include "engine/playback/time/timing.h"

class ChasedMessages;
class TempoMap;

// Music on its way from the score to messages: a MeasureWalk logs packets, the transmitter takes them. The
// run that is set up has one, on PlayState, RepeatPlayManager and PlayTiming; a silent walk has all of its
// own, and so disturbs nobody.
struct Performance {
    static constexpr size_t kMostPackets = 1'000'000;

    PlaybackState& state;
    RepeatPlayManagerClass& repeats;
    PLAYBACK_STUFF& timing;
    PLAYMODE mode = kPlayLive;
    PlayQueue packets;
    ODU ODUBaseTime;          // where the next measure starts; 0 is the start of the count-off
    bool Playing = false;     // the clock thread takes packets
    bool overflowed = false;  // packets were lost: there were too many

    // What is told of packets that are taken without being sent.
    TempoMap* tempoMap = nullptr;
    ChasedMessages* chased = nullptr;

    Performance(PlaybackState& state, RepeatPlayManagerClass& repeats, PLAYBACK_STUFF& timing)
        : state(state), repeats(repeats), timing(timing) {}

    // These two take the MidiLock. A packet whose moment has passed is dropped.
    void loginplay(PLAYPACKET packet);
    std::optional<PLAYPACKET> take_back(const PLAYPACKET& note_off);
};
