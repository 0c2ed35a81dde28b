#pragma once

#include <functional>
#include <string>

#include "engine/libraries/packets/library_file.h"

// The bytes of a stream of packets, without a header, as a file of this version and byte order has them.
std::string packet_bytes(const std::function<void(LIBFILE&)>& write, bool swapped = false,
                         uint32_t version = kCurrentFileVersion);

// Such bytes, open for reading.
struct PacketFile : LIBFILE {
    explicit PacketFile(const std::string& bytes, bool swapped = false,
                        uint32_t version = kCurrentFileVersion);
    ~PacketFile();
};
