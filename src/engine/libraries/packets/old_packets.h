#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "engine/store/tables/keys.h"

class LIBFILE;

// What older libraries hold, brought up to date by the same acts as older documents.

inline constexpr uint32_t kLastOfReleaseTwo = 0x02FFFFFF, kLastVersionOfFixedBodies = 0x04FFFFFF;

// A packet of a file from before the fifth release, in this machine's byte order.
struct OLD_LIBPACKET {
    int16_t tag = 0;
    uint16_t cmper = 0;
    uint16_t words[11] = {};
};
// Definitions alone: options are converted together.
void ConvertPreR5LibPacket(const LIBFILE& file, OLD_LIBPACKET& packet);

// Those of a document, by their tag.
using OptionRecords = std::map<int16_t, std::vector<OTHERBLOCK>>;
// Answers them as they are today, and those that took something over from them.
OptionRecords ConvertOldLibraryOptions(const LIBFILE& file, const OptionRecords& old);
