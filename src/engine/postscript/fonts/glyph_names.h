#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The names by which font files number the usual glyphs. Empty beyond them.
inline constexpr uint32_t kStandardGlyphNames = 258;
std::string_view StandardGlyphName(uint32_t number);

// What printers' fonts call a character.
std::string GlyphNameOf(char16_t character);
// A name that readers understand too, and that no other character has.
std::string GlyphNameByCode(char16_t character);
