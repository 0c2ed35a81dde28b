#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class CharacterSet;

// A text in memory, one code for each character: what CharacterSet makes of its bytes. Lines end in a
// carriage return; line feeds are dropped wherever a text is loaded. This one keeps commands as they are,
// each byte a character.
class RAW_TEXT_STREAM {
public:
    virtual ~RAW_TEXT_STREAM() = default;
    bool operator==(const RAW_TEXT_STREAM&) const = default;

    int32_t length() const { return int32_t(characters_.size()); }
    std::u16string_view characters() const { return characters_; }
    // 0 outside of the text.
    char16_t operator[](int32_t index) const {
        return index >= 0 && index < length() ? characters_[size_t(index)] : u'\0';
    }

    // The text takes the place of all there was; it ends at the first zero. Answers the number of characters.
    virtual int32_t LoadText(std::string_view text);
    // A text of the document. False when there is none, and the stream stays as it is.
    bool LoadRawTextBlock(int16_t kind, uint16_t number);
    bool LoadTextBlock(uint16_t id);
    // Writes only what changed. False for number 0.
    bool SaveRawTextBlock(int16_t kind, uint16_t number) const;

    // The bytes of up to `count` characters, as LoadText takes them. `ascii_carets`: commands as words.
    virtual std::string GetText(int32_t from, int32_t count, bool ascii_carets = false) const;
    std::string GetText(bool ascii_carets = false) const { return GetText(0, length(), ascii_carets); }
    // The bytes of the characters [from, to), without commands where the stream knows them.
    std::string GetPlainText(int32_t from, int32_t to) const;
    // The same as one line.
    std::string GetStrippedText(int32_t from, int32_t to) const;

    bool LineBreakAtEnd() const { return characters_.ends_with(u'\r'); }

    // The next word from an index on, with the blanks before and behind it. A line break is found alone, and
    // blanks before one without a word. `next` is the index itself at the end of the text.
    struct Word {
        int32_t end = 0;  // of the word, or the index where there is none
        int32_t next = 0;
        bool line_break = false;
    };
    Word FindWord(int32_t start) const;
    // The blanks among the characters [from, to); a tab counts as TABSPACES.
    int32_t CountSpaces(int32_t from, int32_t to) const;

protected:
    void append(std::string_view bytes, const CharacterSet& set);
    // The bytes of the characters [from, to) as a text with commands has them.
    std::string double_carets(int32_t from, int32_t to) const;

    std::u16string characters_;
};

// Only the visible characters of a text: its commands are left out.
class STRIPPED_TEXT_STREAM : public RAW_TEXT_STREAM {
public:
    int32_t LoadText(std::string_view text) override;
    using RAW_TEXT_STREAM::GetText;
    std::string GetText(int32_t from, int32_t count, bool ascii_carets = false) const override;
};
