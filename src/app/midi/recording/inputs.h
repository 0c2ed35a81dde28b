#pragma once

#include <cstdint>
#include <vector>

#include "engine/playback/midi/packet.h"

// A staff and layer that is recorded, and what of the playing goes there.
struct INPUTMAP_INFO {
    int16_t staff = 0, layer = 0;
    int16_t channel = kEveryChannel;  // virtual
    uint8_t lowestKey = 0, highestKey = 127;

    bool takes(int16_t from_channel) const { return channel == kEveryChannel || channel == from_channel; }
    bool takes(int16_t from_channel, uint8_t key) const {
        return takes(from_channel) && key >= lowestKey && key <= highestKey;
    }
};

// As the staves' record buttons and SplitType say. The tap-tempo staff is none: it takes no notes.
std::vector<INPUTMAP_INFO> RecordedInputs();
