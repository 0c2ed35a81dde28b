#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

// Numbers of a font table, highest byte first, one after another. Behind the end all are 0, and `ended` tells
// that one was missing.
class CMemoryStream {
public:
    explicit CMemoryStream(std::span<const std::byte> table, size_t from = 0) : table_(table), next_(from) {}

    uint8_t ReadByte() {
        if (next_ >= table_.size()) return ended_ = true, uint8_t(0);
        return uint8_t(table_[next_++]);
    }
    uint16_t ReadUShort() {
        const uint16_t high = ReadByte();
        return uint16_t(high << 8 | ReadByte());
    }
    int16_t ReadShort() { return int16_t(ReadUShort()); }
    uint32_t ReadULong() {
        const uint32_t high = ReadUShort();
        return high << 16 | ReadUShort();
    }
    void skip(size_t bytes) { next_ += bytes; }
    bool ended() const { return ended_; }

private:
    std::span<const std::byte> table_;
    size_t next_;
    bool ended_ = false;
};
