#pragma once

#include <string>
#include <string_view>

// Between UTF-8 and UTF-16. What isn't valid becomes U+FFFD.
std::u16string to_utf16(std::string_view text);
std::string to_utf8(std::u16string_view text);
