#include "engine/playback/run/performance.h"

#include <algorithm>

#include "engine/playback/midi/lock.h"

void Performance::loginplay(PLAYPACKET packet) {
    packet.count = std::min(packet.count, PLAYPACKET::kDataWords);
    const MidiLock lock;
    if (Playing && packet.time >= 0 && packet.time < timing.LastODU) return;
    overflowed |= packets.size() >= kMostPackets;
    if (!overflowed) packets.insert(packet);
}

std::optional<PLAYPACKET> Performance::take_back(const PLAYPACKET& note_off) {
    const MidiLock lock;
    return packets.take_back(note_off);
}
