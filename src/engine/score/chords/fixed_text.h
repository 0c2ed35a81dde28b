#pragma once

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

// A text in a field of a record. What doesn't fit before the closing zero is cut off.

template <size_t kSize>
std::string text_in(const char (&field)[kSize]) {
    return {field, strnlen(field, kSize - 1)};
}

template <size_t kSize>
void put_text(char (&field)[kSize], std::string_view text) {
    std::ranges::fill(field, 0);
    text.copy(field, kSize - 1);
}
