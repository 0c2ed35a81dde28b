#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <system_error>
#include <utility>

#include "platform/files/files.h"

namespace platform {

// What reading answers when some of the file's blocks are damaged.
inline constexpr std::errc kDamagedBlocks = std::errc::illegal_byte_sequence;

// A file of blocks, each found by its type (four characters) and number: settings, window places and the
// like. The whole file is read at once and replaced at once.
class ResourceFile {
public:
    // Takes the place of what it held. A missing file is an empty one. Of a damaged one, which is an error
    // too, the sound blocks are left.
    std::error_code read(const FilePath& path);
    std::error_code write(const FilePath& path) const;

    // The block's bytes; data() is null when there is none. They stay until the block changes.
    std::string_view get(uint32_t type, int16_t number) const;
    void put(uint32_t type, int16_t number, std::string_view bytes);
    void remove(uint32_t type, int16_t number) { blocks_.erase({type, number}); }

    bool operator==(const ResourceFile&) const = default;

private:
    std::map<std::pair<uint32_t, int16_t>, std::string> blocks_;
};

}  // namespace platform
