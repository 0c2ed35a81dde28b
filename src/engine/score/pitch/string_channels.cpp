#include "engine/score/pitch/string_channels.h"

#include <algorithm>
#include <array>
#include <numeric>

namespace {

struct StringChannels {
    bool used = false;
    std::array<int16_t, kStringsWithChannels> channels;

    constexpr StringChannels() { std::iota(channels.begin(), channels.end(), int16_t(0)); }
};
constinit StringChannels gStringChannels;

bool has_channel(int16_t string) { return string >= 1 && string <= kStringsWithChannels; }

}  // namespace

bool GetUseTabMidiChannels() { return gStringChannels.used; }
void SetUseTabMidiChannels(bool use) { gStringChannels.used = use; }

int16_t GetMidiStringChannel(int16_t string) {
    return has_channel(string) ? gStringChannels.channels[size_t(string - 1)] : int16_t(-1);
}

int16_t GetMidiChannelString(int16_t channel) {
    for (int16_t string = 1; has_channel(string); ++string)
        if (GetMidiStringChannel(string) == channel) return string;
    return -1;
}

void SetMidiChannelString(int16_t string, int16_t channel) {
    constexpr int16_t kLastChannel = 127;
    if (has_channel(string))
        gStringChannels.channels[size_t(string - 1)] = std::clamp<int16_t>(channel, 0, kLastChannel);
}

void ResetTabMidiChannels() { gStringChannels = {}; }
