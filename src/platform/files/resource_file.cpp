#include "platform/files/resource_file.h"

#include <zlib.h>

#include <cstring>

namespace platform {

namespace {

// The file is a row of blocks: each the mark, a checksum of the rest, its head and its bytes. So a damaged
// one is lost alone, and the next mark is where reading goes on. Numbers are little-endian, as in memory.
constexpr std::string_view kMark = "QUILLET2";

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

// Takes nothing unless a sound block comes first.
bool take_block(std::string_view& file, Head& head, std::string_view& bytes) {
    if (!file.starts_with(kMark)) return false;
    std::string_view left = file.substr(kMark.size());
    uint32_t sum = 0;
    if (!take(left, sum)) return false;
    const std::string_view summed = left;
    if (!take(left, head) || head.size > left.size()) return false;
    if (checksum(summed.substr(0, sizeof head + head.size)) != sum) return false;
    bytes = left.substr(0, head.size);
    file = left.substr(head.size);
    return true;
}

}  // namespace

std::error_code ResourceFile::read(const FilePath& path) {
    blocks_.clear();
    std::string file;
    if (const std::error_code error = read_file(path, file))
        return error == std::errc::no_such_file_or_directory ? std::error_code() : error;
    bool damaged = false;
    for (std::string_view left = file; !left.empty();) {
        Head head;
        if (std::string_view bytes; take_block(left, head, bytes)) {
            blocks_[{head.type, static_cast<int16_t>(head.number)}] = bytes;
        } else {
            damaged = true;
            left.remove_prefix(std::min(left.find(kMark, 1), left.size()));
        }
    }
    return damaged ? std::make_error_code(kDamagedBlocks) : std::error_code();
}

std::error_code ResourceFile::write(const FilePath& path) const {
    std::string file;
    for (const auto& [key, bytes] : blocks_) {
        std::string block;
        add(block, Head{key.first, key.second, static_cast<uint32_t>(bytes.size())});
        block += bytes;
        add(file += kMark, checksum(block));
        file += block;
    }
    return replace_file(path, file);
}

std::string_view ResourceFile::get(uint32_t type, int16_t number) const {
    const auto found = blocks_.find({type, number});
    return found == blocks_.end() ? std::string_view() : found->second;
}

void ResourceFile::put(uint32_t type, int16_t number, std::string_view bytes) {
    blocks_[{type, number}] = bytes;
}

}  // namespace platform
