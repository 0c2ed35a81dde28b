#pragma once

#include <span>

#include "engine/files/conversion.h"

// What a step can go by.
struct Conversion {
    platform::Window* window;
    ORVENAFILE& file;
    OrvenaFileHeader* header;  // null when the file has none
    FileVersions versions;
    int16_t platform;
    uint8_t skip_flags;
};

struct ConversionStep {
    bool (*applies)(const FileVersions& versions);
    void (*run)(Conversion& conversion);
};

// In the order in which they run: a later step finds the records as the earlier ones left them.
std::span<const ConversionStep> conversion_steps();

// Below these versions steps would be needed that aren't built yet.
inline constexpr uint32_t kOldestFileVersion = kCurrentFileVersion;
inline constexpr uint32_t kOldestCompatibility = 0x0C01021B;
