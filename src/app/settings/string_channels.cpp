#include "engine/score/pitch/string_channels.h"

#include <algorithm>

#include "app/shell/life/preferences.h"

namespace {

// The switch, the number of strings, and a byte for each.
enum StringChannelsPlace : size_t { kChannelsUsedAt = 0, kStringCountAt = 2, kChannelsAt = 4 };

std::string string_channels_block() {
    std::string block;
    PutNumberInBlock(block, kChannelsUsedAt, GetUseTabMidiChannels());
    PutNumberInBlock(block, kStringCountAt, kStringsWithChannels);
    for (int16_t string = 1; string <= kStringsWithChannels; ++string)
        block += char(GetMidiStringChannel(string));
    return block;
}

void take_string_channels(std::string_view block) {
    ResetTabMidiChannels();
    const auto count = size_t(uint16_t(NumberInBlock(block, kStringCountAt)));
    if (block.size() < kChannelsAt + count) return;
    SetUseTabMidiChannels(NumberInBlock(block, kChannelsUsedAt) != 0);
    for (size_t i = 0; i < std::min<size_t>(count, kStringsWithChannels); ++i)
        SetMidiChannelString(int16_t(i + 1), uint8_t(block[kChannelsAt + i]));
}

const PreferenceBlocks kStringChannelsBlock{
    {.number = 286, .headed = true, .get = string_channels_block, .set = take_string_channels}};

}  // namespace
