#pragma once

#include <cstdint>
#include <fstream>
#include <span>
#include <string>

#include "platform/files/files.h"

// Mono, with 16 bits.
inline FSSpec write_wave_file(const FSSpec& path, std::span<const int16_t> samples, uint32_t rate) {
    const uint32_t bytes = uint32_t(samples.size_bytes());
    const uint32_t head[] = {0x46464952, 36 + bytes, 0x45564157,   0x20746D66, 16,   1 << 16 | 1,
                             rate,       rate * 2,   16 << 16 | 2, 0x61746164, bytes};
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(head), sizeof head);
    file.write(reinterpret_cast<const char*>(samples.data()), bytes);
    return path;
}
