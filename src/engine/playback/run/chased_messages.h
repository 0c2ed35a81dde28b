#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <vector>

#include "engine/playback/midi/packet.h"

// What the music before a start point would have sent, to be sent all at once. Of a value that is set again
// and again only the last is kept.
class ChasedMessages {
public:
    enum Kind : uint8_t { kPatches = 1, kControllers = 2, kPitchWheel = 4, kPressure = 8, kAllKinds = 15 };

    explicit ChasedMessages(uint8_t kinds = kAllKinds) : chaseMIDI(kinds) {}
    void add(Kind kind, MIDIPACKET message);
    // In their order, due now; the last ones, if there are more than this.
    std::vector<MIDIPACKET> messages(size_t most) const;

private:
    uint8_t chaseMIDI;
    int64_t count_ = 0;
    std::map<int64_t, MIDIPACKET> messages_;  // by their turn
    std::map<int32_t, int64_t> turns_;        // by what they set
};
