#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct UConverter;

// The banks of a font record's character set: the top four bits tell whose numbers the others are.
inline constexpr uint16_t kMacCharacterSets = 0x1000, kWindowsCharacterSets = 0x2000;
inline constexpr uint16_t kSymbolCharacterSet = kMacCharacterSets | 0xFFF;

// What the bytes of a document's texts mean; each font has its own set. A code is one character: its byte,
// or in the sets of East Asia the first byte with the second one above it.
class CharacterSet {
public:
    // `set` is the first word of the font's record. The family tells "Symbol", whose codes are Greek letters
    // and signs, from the music fonts, whose codes name glyphs.
    static const CharacterSet& of(uint16_t set, std::string_view family = {});
    static const CharacterSet& music() { return of(kSymbolCharacterSet); }

    // Codes are glyphs of a music or ornament font: code n stands at U+F000 + n, and no letter is meant.
    bool names_glyphs() const { return kind_ == Kind::glyphs; }
    bool has_two_bytes() const { return two_bytes_; }
    // Whether the byte is the first of two that make one character.
    bool begins_two_bytes(char byte) const { return starters_[uint8_t(byte)]; }

    char16_t to_unicode(uint16_t code) const;
    std::u16string to_unicode(std::string_view text) const;

    // Nothing when the set lacks one of the characters.
    std::optional<std::string> from_unicode(std::u16string_view text) const;

    CharacterSet(const CharacterSet&) = delete;
    CharacterSet& operator=(const CharacterSet&) = delete;

private:
    enum class Kind : uint8_t { letters, greek, glyphs };

    CharacterSet(Kind kind, const char* converter);
    Kind kind_;
    bool two_bytes_ = false;
    std::unique_ptr<UConverter, void (*)(UConverter*)> converter_;
    std::array<char16_t, 256> single_;
    std::array<int8_t, 256> starters_ = {};
};
