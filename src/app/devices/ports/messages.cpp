#include "app/devices/ports/messages.h"

#include <algorithm>

std::vector<MIDIPACKET> PacketsOfBytes(std::span<const uint8_t> bytes) {
    std::vector<MIDIPACKET> packets;
    MIDIPACKET open;  // a channel message's status holds for those that follow without one
    for (const uint8_t byte : bytes) {
        if (byte >= kMidiClock) {  // may stand in the middle of another
            if (byte != kMidiMeta) packets.emplace_back().status = byte;
            continue;
        }
        if (byte >= kMidiNoteOff) {
            open = {};
            open.status = byte == kMidiSystemExclusive || byte == kMidiEndOfExclusive ? 0 : byte;
        } else if (open.status) {
            (open.length++ ? open.data2 : open.data1) = byte;
        }
        if (!open.status || open.length < data_bytes_of(open.status)) continue;
        packets.push_back(open);
        open.length = 0;
        if (!open.is_channel_message()) open = {};
    }
    return packets;
}

std::span<const uint8_t> MessageJoiner::BytesOf(const MIDIPACKET& packet) {
    const size_t length = std::min(packet.length, MIDIPACKET::kMostData);
    message_[0] = packet.status;
    for (size_t index = 0; index < length; ++index) message_[1 + index] = packet.data(int(index));
    if (packet.status < kMidiNoteOff || packet.status == kMidiMeta) return {};
    if (packet.status != kMidiSystemExclusive)
        return {message_, 1 + std::min<size_t>(length, data_bytes_of(packet.status))};

    const uint8_t chunk = packet.kind();
    if (chunk == MIDIPACKET::kWholeMessage || chunk == MIDIPACKET::kFirstChunk)
        exclusive_.clear(), is_open_ = true;
    if (!is_open_) return {};
    exclusive_.insert(exclusive_.end(), message_ + 1, message_ + 1 + length);
    is_open_ = chunk == MIDIPACKET::kFirstChunk || chunk == MIDIPACKET::kMiddleChunk;
    return is_open_ ? std::span<const uint8_t>() : exclusive_;
}
