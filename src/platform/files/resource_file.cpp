#include "platform/files/resource_file.h"

#include <zlib.h>

#include <cstring>

namespace platform {

namespace {

// The file: the mark, a checksum of all that follows, then for each block its head and its bytes. Numbers are
// little-endian, as in memory.
constexpr std::string_view kMark = "QUILLET1";

struct Head {
    uint32_t type;
    int32_t number;
    uint32_t size;
};

uint32_t checksum(std::string_view bytes) {
    return static_cast<uint32_t>(::crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

template <class Record>
bool take(std::string_view& bytes, Record& record) {
    if (bytes.size() < sizeof record) return false;
    std::memcpy(&record, bytes.data(), sizeof record);
    bytes.remove_prefix(sizeof record);
    return true;
}

template <class Record>
void add(std::string& bytes, const Record& record) {
    bytes.append(reinterpret_cast<const char*>(&record), sizeof record);
}

}  // namespace

std::error_code ResourceFile::read(const FilePath& path) {
    blocks_.clear();
    std::string file;
    if (const std::error_code error = read_file(path, file))
        return error == std::errc::no_such_file_or_directory ? std::error_code() : error;
    const std::error_code damaged = std::make_error_code(std::errc::illegal_byte_sequence);
    std::string_view left = file;
    uint32_t sum = 0;
    if (!left.starts_with(kMark)) return damaged;
    left.remove_prefix(kMark.size());
    if (!take(left, sum) || checksum(left) != sum) return damaged;
    std::map<std::pair<uint32_t, int16_t>, std::string> blocks;
    for (Head head; !left.empty(); left.remove_prefix(head.size)) {
        if (!take(left, head) || head.size > left.size()) return damaged;
        blocks[{head.type, static_cast<int16_t>(head.number)}] = left.substr(0, head.size);
    }
    blocks_ = std::move(blocks);
    return {};
}

std::error_code ResourceFile::write(const FilePath& path) const {
    std::string body;
    for (const auto& [key, bytes] : blocks_) {
        add(body, Head{key.first, key.second, static_cast<uint32_t>(bytes.size())});
        body += bytes;
    }
    std::string file(kMark);
    add(file, checksum(body));
    return replace_file(path, file + body);
}

std::string_view ResourceFile::get(uint32_t type, int16_t number) const {
    const auto found = blocks_.find({type, number});
    return found == blocks_.end() ? std::string_view() : found->second;
}

void ResourceFile::put(uint32_t type, int16_t number, std::string_view bytes) {
    blocks_[{type, number}] = bytes;
}

}  // namespace platform
