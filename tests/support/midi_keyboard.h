#pragma once

#include "engine/playback/midi/queues.h"
#include "platform/event_loop.h"

namespace support {

// Returns when note entry has looked at the MIDI keyboard once more; at once if nobody listens there. Its
// first look starts MIDI anew, so keys that were struck before are lost.
inline void let_tool_listen() {
    EnQM(kInputQueue, MIDIPACKET::Message(0, kMidiController, 1), false);
    platform::run_until([] { return PacketsInQueue(kInputQueue) == 0; });
}

}  // namespace support
