#include "engine/text/text_stream.h"

#include <algorithm>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/characters.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/store/caret_commands.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"

int32_t RAW_TEXT_STREAM::LoadText(std::string_view text) {
    text = text.substr(0, text.find('\0'));
    characters_.clear();
    characters_.reserve(text.size());
    for (const char byte : text)
        if (byte != '\n') characters_ += char16_t(uint8_t(byte));
    return length();
}

bool RAW_TEXT_STREAM::LoadRawTextBlock(int16_t kind, uint16_t number) {
    const std::string_view text = get_text(kind, number);
    if (!text.data()) return false;
    LoadText(text);
    return true;
}

bool RAW_TEXT_STREAM::LoadTextBlock(uint16_t id) {
    NEWTEXTBLOCK block;
    return block.LoadNEWTEXTBLOCK(id) && LoadRawTextBlock(block.GetTextTag(), block.rawText);
}

bool RAW_TEXT_STREAM::SaveRawTextBlock(int16_t kind, uint16_t number) const {
    return put_text(kind, number, GetText());
}

std::string RAW_TEXT_STREAM::GetText(int32_t from, int32_t count, bool) const {
    return GetPlainText(from, from + std::min(count, length() - from));
}

std::string RAW_TEXT_STREAM::GetPlainText(int32_t from, int32_t to) const {
    from = std::clamp(from, 0, length());
    to = std::clamp(to, from, length());
    std::string bytes;
    bytes.reserve(size_t(to - from));
    for (const char16_t code : characters().substr(size_t(from), size_t(to - from)))
        bytes += HardWideCharToStr(code);
    return bytes;
}

std::string RAW_TEXT_STREAM::GetStrippedText(int32_t from, int32_t to) const {
    std::string text = GetPlainText(from, to);
    std::ranges::replace(text, '\r', ' ');
    return text;
}

static bool is_blank(char16_t code) { return code <= u' '; }

RAW_TEXT_STREAM::Word RAW_TEXT_STREAM::FindWord(int32_t start) const {
    const auto at = [this](int32_t index) { return characters_[size_t(index)]; };
    Word word{start, start};
    for (; word.next < length() && is_blank(at(word.next)); ++word.next) {
        if (at(word.next) != u'\r') continue;
        word.line_break = word.next == start;
        word.next += word.line_break;
        return word;
    }
    if (word.next == length()) return word;
    while (word.next < length() && !is_blank(at(word.next))) ++word.next;
    word.end = word.next;
    while (word.next < length() && is_blank(at(word.next)) && at(word.next) != u'\r') ++word.next;
    return word;
}

int32_t RAW_TEXT_STREAM::CountSpaces(int32_t from, int32_t to) const {
    int32_t count = 0;
    for (int32_t at = std::max(from, 0); at < std::min(to, length()); ++at) {
        const char16_t code = characters_[size_t(at)];
        if (is_blank(code)) count += code == u'\t' ? TABSPACES : 1;
    }
    return count;
}

int32_t STRIPPED_TEXT_STREAM::LoadText(std::string_view text) {
    constexpr int16_t kNoFont = -1;
    characters_.clear();
    TEXTSTYLE style;
    style.font.id = kNoFont;
    for (CaretTextReader piece(text.substr(0, text.find('\0')), style); piece.next();) {
        if (piece.insert.tag == kCaretFlat) characters_ += u'b';
        if (piece.insert.tag == kCaretSharp) characters_ += u'#';
        append(piece.characters, CharacterSetOf(piece.style.font.id));
    }
    return length();
}

std::string STRIPPED_TEXT_STREAM::GetText(int32_t from, int32_t count, bool) const {
    return double_carets(from, from + std::min(count, length() - from));
}

void RAW_TEXT_STREAM::append(std::string_view bytes, const CharacterSet& set) {
    for (size_t at = 0; at < bytes.size(); ++at) {
        auto code = char16_t(uint8_t(bytes[at]));
        if (set.begins_two_bytes(bytes[at]) && at + 1 < bytes.size())
            code |= char16_t(uint8_t(bytes[++at]) << 8);
        if (code != u'\n') characters_ += code;
    }
}

std::string RAW_TEXT_STREAM::double_carets(int32_t from, int32_t to) const {
    std::string bytes;
    for (int32_t at = std::max(from, 0); at < std::min(to, length()); ++at) {
        const char16_t code = characters_[size_t(at)];
        if (code == u'^') bytes += '^';
        bytes += HardWideCharToStr(code);
    }
    return bytes;
}
