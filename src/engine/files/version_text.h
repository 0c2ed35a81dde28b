#pragma once

#include <cstdint>
#include <string>

// Programs that wrote a file, as its header tells; -1 is any other.
enum ProgramCode : int16_t { kThisProgram = 1 };
enum PlatformCode : int16_t { kMacPlatform = 1, kWindowsPlatform = 2 };

// A version word as a person reads it: R13.r1, 2.5, 6.0b. `complete` adds the build to a release too.
std::string FormatVersion(uint32_t version, int16_t platform, int16_t application, bool complete);
inline std::string FormatVersionComplete(uint32_t version, int16_t platform, int16_t application) {
    return FormatVersion(version, platform, application, true);
}
