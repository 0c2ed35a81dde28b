#include "engine/utility/texts/char_string.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <cstdio>
#include <cstdlib>

#include "engine/utility/texts/texts.h"

namespace Brightplay {

namespace {

constexpr std::string_view kNoBreakSpace = "\u00A0";

bool is_blank(char c) { return static_cast<unsigned char>(c) <= ' '; }

// npos becomes -1.
int32_t position(size_t found) { return static_cast<int32_t>(found); }

// Bytes that aren't UTF-8 stay as they are.
std::string each_character(const std::string& text, UChar32 (*change)(UChar32)) {
    std::string changed;
    changed.reserve(text.size());
    const int32_t size = static_cast<int32_t>(text.size());
    for (int32_t next = 0; next < size;) {
        const int32_t start = next;
        UChar32 character;
        U8_NEXT(text.data(), next, size, character);
        if (character < 0) {
            changed.append(text, start, next - start);
            continue;
        }
        char bytes[U8_MAX_LENGTH];
        int32_t length = 0;
        U8_APPEND_UNSAFE(bytes, length, change(character));
        changed.append(bytes, length);
    }
    return changed;
}

}  // namespace

CharString::CharString(const uint8_t* counted)
    : text_(reinterpret_cast<const char*>(counted) + 1, counted[0]) {}

void CharString::CopyFromResource(int32_t text_id) { text_ = HardGetString(text_id); }

int32_t CharString::to_int() const { return static_cast<int32_t>(std::strtol(text_.c_str(), nullptr, 10)); }

int32_t CharString::Pos(std::string_view text, int32_t start) const {
    return start < 0 || start >= size() ? -1 : position(text_.find(text, start));
}

int32_t CharString::NextDelimiter(std::string_view delimiters, int32_t start) const {
    return start < 0 ? -1 : position(text_.find_first_of(delimiters, start));
}

int32_t CharString::LastDelimiter(std::string_view delimiters) const {
    return position(text_.find_last_of(delimiters));
}

CharString CharString::NextToken(std::string_view delimiters, int32_t& position) const {
    while ((*this)[position] == ' ') ++position;
    const int32_t start = position;
    const int32_t end = NextDelimiter(delimiters, start);
    position = end < 0 ? size() : end + 1;
    return Copy(start, (end < 0 ? size() : end) - start);
}

CharString CharString::Copy(int32_t index, int32_t count) const {
    if (index < 0 || index >= size() || count <= 0) return {};
    return text_.substr(index, count);
}

int32_t CharString::GetExtensionPos() const {
    const int32_t point = LastDelimiter(".");
    const int32_t follow = size() - point - 1;
    return point >= 0 && follow >= 2 && follow <= 5 ? point : -1;
}

CharString CharString::GetExtension() const {
    const int32_t point = GetExtensionPos();
    return point < 0 ? CharString() : Copy(point + 1, size());
}

void CharString::Insert(std::string_view text, int32_t index, int32_t count) {
    if (index < 0 || count < 0) return;
    if (count > 0) text = text.substr(0, count);
    // A copy, since the text may lie in this string.
    text_.insert(std::min(index, size()), std::string(text));
}

void CharString::Delete(int32_t index, int32_t count) {
    if (index < 0 || count < 1 || index >= size() || count > size() - index) return;
    text_.erase(index, count);
}

void CharString::TrimLeft() {
    std::string_view rest = text_;
    while (!rest.empty()) {
        if (is_blank(rest.front())) {
            rest.remove_prefix(1);
        } else if (rest.starts_with(kNoBreakSpace)) {
            rest.remove_prefix(kNoBreakSpace.size());
        } else {
            break;
        }
    }
    text_.erase(0, text_.size() - rest.size());
}

void CharString::TrimRight() {
    std::string_view rest = text_;
    while (!rest.empty()) {
        if (is_blank(rest.back())) {
            rest.remove_suffix(1);
        } else if (rest.ends_with(kNoBreakSpace)) {
            rest.remove_suffix(kNoBreakSpace.size());
        } else {
            break;
        }
    }
    text_.resize(rest.size());
}

void CharString::Trim() {
    TrimLeft();
    TrimRight();
}

void CharString::toUpper() { text_ = each_character(text_, u_toupper); }
void CharString::toLower() { text_ = each_character(text_, u_tolower); }

CharString CharString::long_to_HexString(int32_t number) {
    char digits[9];
    std::snprintf(digits, sizeof digits, "%X", static_cast<uint32_t>(number));
    return digits;
}

}  // namespace Brightplay
