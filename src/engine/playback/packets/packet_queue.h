#pragma once

#include <cstdint>
#include <map>
#include <optional>

#include "engine/playback/packets/play_packet.h"

// Packets in the order of their delivery, however they were logged. It serves live runs, and as the store
// from which a play file is written.
class PlayQueue {
public:
    size_t size() const { return packets_.size(); }
    bool empty() const { return packets_.empty(); }
    const PLAYPACKET& front() const { return packets_.begin()->second; }
    void pop() { packets_.erase(packets_.begin()); }
    void clear() { packets_.clear(); }

    void insert(const PLAYPACKET& packet);
    // Takes back the end of the same note of the same staff, at most 1 ODU from this one, if there is one.
    std::optional<PLAYPACKET> take_back(const PLAYPACKET& note_off);
    void shift(ODU by);

private:
    static int64_t key(ODU time, bool note_class) { return int64_t(time.value) * 2 + note_class; }

    std::multimap<int64_t, PLAYPACKET> packets_;  // equal keys stay in the order of their coming
};
