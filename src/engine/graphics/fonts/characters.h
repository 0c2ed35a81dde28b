#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Walking through document texts, whose fonts can write a character in one byte or, in East Asia, in two. A
// code is the first byte with the second one above it.

bool HardIsTwoByteOrvenaFont(int16_t font);

// The character at an offset of a text in this font; answers the offset of the next one.
int32_t HardNextChar(std::string_view text, int32_t offset, int16_t font, uint16_t& code);

// The one or two bytes of a code; none for code 0.
std::string HardWideCharToStr(uint16_t code);
