#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// Records that the store keeps as a row of 16-bit words, with 32-bit values at any place and their low word
// first. `fields(record, use)` calls `use` with the record's fields in their stored order.

template <size_t kWords, class Record, class Fields>
std::array<uint16_t, kWords> ToStoredWords(const Record& record, Fields fields) {
    std::array<uint16_t, kWords> words{};
    size_t at = 0;
    const auto put = [&](auto field) {
        words.at(at++) = uint16_t(field);
        if (sizeof field == sizeof(uint32_t)) words.at(at++) = uint16_t(uint32_t(field) >> 16);
    };
    fields(record, [&](const auto&... some) { (put(some), ...); });
    return words;
}

template <size_t kWords, class Record, class Fields>
void FromStoredWords(const std::array<uint16_t, kWords>& words, Record& record, Fields fields) {
    size_t at = 0;
    const auto take = [&]<class Field>(Field& field) {
        uint32_t value = words.at(at++);
        if (sizeof field == sizeof(uint32_t)) value |= uint32_t(words.at(at++)) << 16;
        field = Field(value);
    };
    fields(record, [&](auto&... some) { (take(some), ...); });
}
