#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/playback/midi/packet.h"

// Between packets and the bytes on a cable.

// Every whole message among the bytes. System-exclusive ones are passed over: nobody reads them.
std::vector<MIDIPACKET> PacketsOfBytes(std::span<const uint8_t> bytes);

// A port takes whole messages only, so the chunks of a system-exclusive one wait here for their last.
class MessageJoiner {
public:
    // What is to be sent now, if anything; good until the next call.
    std::span<const uint8_t> BytesOf(const MIDIPACKET& packet);

private:
    std::vector<uint8_t> exclusive_;
    bool is_open_ = false;
    uint8_t message_[1 + MIDIPACKET::kMostData] = {};
};
