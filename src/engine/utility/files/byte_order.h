#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <type_traits>

// Numbers of files and devices that have their bytes in the other order.
template <std::integral Number>
constexpr Number reversed_bytes(Number value) {
    if constexpr (sizeof value == 1) return value;
    if constexpr (sizeof value == 2) return static_cast<Number>(__builtin_bswap16(value));
    if constexpr (sizeof value == 4) return static_cast<Number>(__builtin_bswap32(value));
    if constexpr (sizeof value == 8) return static_cast<Number>(__builtin_bswap64(value));
}

inline void ReverseUtwobyte(uint16_t* value) { *value = reversed_bytes(*value); }
inline void ReverseUfourbyte(uint32_t* value) { *value = reversed_bytes(*value); }

// Of a record that consists of 16-bit words, or of its words from one byte to another.
template <class Record>
void reverse_words(Record& record, std::size_t from = 0, std::size_t to = sizeof(Record)) {
    static_assert(std::is_trivially_copyable_v<Record>);
    for (auto* byte = reinterpret_cast<unsigned char*>(&record); from + 1 < to; from += 2) {
        const unsigned char first = byte[from];
        byte[from] = byte[from + 1];
        byte[from + 1] = first;
    }
}
