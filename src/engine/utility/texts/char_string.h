#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Brightplay {

// The application's text class: UTF-8, reached by byte positions. Positions and counts are checked: a bad
// one is answered with -1 or an empty string, or changes nothing.
class CharString {
public:
    CharString() = default;
    CharString(const char* text) : text_(text ? text : "") {}  // null is the empty text
    CharString(std::string text) : text_(std::move(text)) {}
    explicit CharString(std::string_view text) : text_(text) {}
    explicit CharString(int32_t text_id) { CopyFromResource(text_id); }
    // From a counted string: a length byte, then the text.
    explicit CharString(const uint8_t* counted);

    // Takes the text with this number; empty when there is none.
    void CopyFromResource(int32_t text_id);

    const char* c_str() const { return text_.c_str(); }
    int32_t size() const { return static_cast<int32_t>(text_.size()); }
    bool empty() const { return text_.empty(); }
    char operator[](int32_t index) const { return index >= 0 && index < size() ? text_[index] : '\0'; }
    operator std::string_view() const { return text_; }
    const std::string& str() const { return text_; }

    // The decimal number at the start, 0 when there is none.
    int32_t to_int() const;

    // Where a text first occurs at or after a position, -1 when nowhere.
    int32_t Pos(std::string_view text, int32_t start = 0) const;
    // The first and the last place of any of these bytes, -1 when there is none.
    int32_t NextDelimiter(std::string_view delimiters, int32_t start = 0) const;
    int32_t LastDelimiter(std::string_view delimiters) const;
    // What stands from `position` to the next delimiter, without blanks in front; moves the position past it.
    CharString NextToken(std::string_view delimiters, int32_t& position) const;
    // Up to `count` bytes from `index` on.
    CharString Copy(int32_t index, int32_t count) const;

    // Where the last point stands if 2 to 5 bytes follow it, else -1; and what follows it.
    int32_t GetExtensionPos() const;
    CharString GetExtension() const;

    // Inserts before `index`, at the end for one beyond it; a count above 0 takes only the first bytes.
    void Insert(std::string_view text, int32_t index, int32_t count = 0);
    void Delete(int32_t index, int32_t count);
    CharString& operator+=(char character) { return text_ += character, *this; }
    CharString& operator+=(std::string_view text) { return text_ += text, *this; }

    // Blanks are control characters, the space, and the space that keeps lines together.
    void TrimLeft();
    void TrimRight();
    void Trim();

    // Every letter by itself, so that the number of characters stays.
    void toUpper();
    void toLower();

    static CharString int_to_String(int32_t number) { return std::to_string(number); }
    // Upper-case hexadecimal digits, nothing in front.
    static CharString long_to_HexString(int32_t number);

    friend bool operator==(const CharString& a, const CharString& b) { return a.text_ == b.text_; }
    friend bool operator==(const CharString& a, const char* b) { return a.text_ == (b ? b : ""); }
    friend CharString operator+(CharString a, std::string_view b) { return std::move(a += b); }
    friend CharString operator+(const char* a, const CharString& b) { return CharString(a) += b.text_; }

private:
    std::string text_;
};

}  // namespace Brightplay
