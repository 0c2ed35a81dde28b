#include "engine/utility/texts/unicode.h"

#include <unicode/unistr.h>

#include <cstdint>

std::u16string to_utf16(std::string_view text) {
    const auto units = icu::UnicodeString::fromUTF8({text.data(), static_cast<int32_t>(text.size())});
    return {units.getBuffer(), static_cast<size_t>(units.length())};
}

std::string to_utf8(std::u16string_view text) {
    std::string bytes;
    icu::UnicodeString(false, text.data(), static_cast<int32_t>(text.size())).toUTF8String(bytes);
    return bytes;
}
