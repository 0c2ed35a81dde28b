#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

// The pieces of an EPS file. They lie in the bytes that it was read from.
struct EpsFile {
    std::span<const std::byte> program;
    std::span<const std::byte> preview;                // a TIFF file; empty without one
    int32_t left = 0, bottom = 0, right = 0, top = 0;  // what it covers, in points
};

// Nothing when it doesn't say how large it is.
std::optional<EpsFile> ReadEps(std::span<const std::byte> file);
