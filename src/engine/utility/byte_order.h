#pragma once

#include <concepts>
#include <cstdint>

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
