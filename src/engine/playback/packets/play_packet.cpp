#include "engine/playback/packets/play_packet.h"

#include <algorithm>

#include "engine/playback/midi/packet.h"
#include "engine/utility/files/byte_order.h"

void PLAYPACKET::ReverseBytes() {
    time.value = reversed_bytes(time.value);
    for (int16_t* word : {&slot, &staff, &layer, &route, &data[0], &data[1], &data[2], &data[3]})
        *word = reversed_bytes(*word);
    if (type == kTempoPacket || type == kTempoChangePacket) std::swap(data[0], data[1]);
    flags = reversed_bytes(flags);
}

void PLAYPACKET_LIST::CreateFromData(std::span<const uint8_t> bytes) {
    bool first = true;
    do {
        PLAYPACKET& packet = emplace_back();
        packet.type = kExclusivePacket;
        packet.count = int8_t(std::min<size_t>(bytes.size(), PLAYPACKET::kDataWords));
        std::copy_n(bytes.begin(), packet.count, packet.data);
        bytes = bytes.subspan(size_t(packet.count));
        if (bytes.empty())
            packet.set_chunk(first ? MIDIPACKET::kWholeMessage : MIDIPACKET::kLastChunk);
        else
            packet.set_chunk(first ? MIDIPACKET::kFirstChunk : MIDIPACKET::kMiddleChunk);
        first = false;
    } while (!bytes.empty());
}
