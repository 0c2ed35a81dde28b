#include "engine/graphics/fonts/characters.h"

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"

bool HardIsTwoByteOrvenaFont(int16_t font) { return CharacterSetOf(font).has_two_bytes(); }

int32_t HardNextChar(std::string_view text, int32_t offset, int16_t font, uint16_t& code) {
    const size_t at = static_cast<size_t>(offset);
    code = 0;
    if (offset < 0 || at >= text.size()) return offset;
    code = static_cast<uint8_t>(text[at]);
    if (at + 1 >= text.size() || !CharacterSetOf(font).begins_two_bytes(text[at])) return offset + 1;
    code |= static_cast<uint16_t>(static_cast<uint8_t>(text[at + 1]) << 8);
    return offset + 2;
}

std::string HardWideCharToStr(uint16_t code) {
    const char first = static_cast<char>(code & 0xFF), second = static_cast<char>(code >> 8);
    if (first == 0) return {};
    // A code whose upper byte is all ones is a single byte that a caller has widened with its sign.
    return code < 256 || code >= 0xFF00 ? std::string{first} : std::string{first, second};
}
