#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

// What a font file says of itself, in UTF-8; empty when it is silent.
enum FontText : uint16_t { kFontCopyright = 0, kFontVersion = 5 };
std::string GetNameRecord(std::span<const std::byte> name_table, FontText text);
