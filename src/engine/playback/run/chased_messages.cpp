#include "engine/playback/run/chased_messages.h"

#include <algorithm>
#include <utility>

namespace {

// Data entry and the choice of parameters mean something only together with their neighbours.
bool is_parameter_controller(uint8_t controller) {
    return controller == 6 || controller == 38 || (controller >= 96 && controller <= 101);
}

}  // namespace

void ChasedMessages::add(Kind kind, MIDIPACKET message) {
    if (!(chaseMIDI & kind)) return;
    message.time = kMidiNow;
    messages_[++count_] = message;
    const bool controller = kind == kControllers;
    if (kind == kPatches || (controller && is_parameter_controller(message.data1))) return;
    const int32_t value = message.virtChan << 16 | message.status << 8 | (controller ? message.data1 : 0);
    messages_.erase(std::exchange(turns_[value], count_));
}

std::vector<MIDIPACKET> ChasedMessages::messages(size_t most) const {
    std::vector<MIDIPACKET> last;
    for (auto at = messages_.rbegin(); at != messages_.rend() && last.size() < most; ++at)
        last.push_back(at->second);
    std::ranges::reverse(last);
    return last;
}
