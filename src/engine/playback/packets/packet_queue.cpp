#include "engine/playback/packets/packet_queue.h"

#include <utility>

void PlayQueue::insert(const PLAYPACKET& packet) {
    packets_.emplace(key(packet.time, packet.is_note_class()), packet);
}

std::optional<PLAYPACKET> PlayQueue::take_back(const PLAYPACKET& note_off) {
    // A tied note ends right on time, so that is the better find.
    for (const int early : {0, 1, -1}) {
        const auto [first, end] = packets_.equal_range(key(note_off.time - ODU(early), true));
        for (auto at = first; at != end; ++at) {
            const PLAYPACKET& packet = at->second;
            if (packet.type != kNoteOffPacket || packet.data[0] != note_off.data[0] ||
                packet.data[1] != note_off.data[1] || packet.slot != note_off.slot ||
                packet.route != note_off.route || packet.flags != note_off.flags)
                continue;
            return packets_.extract(at).mapped();
        }
    }
    return {};
}

void PlayQueue::shift(ODU by) {
    for (auto [key, packet] : std::exchange(packets_, {})) {
        packet.time += by;
        insert(packet);
    }
}
