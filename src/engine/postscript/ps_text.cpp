#include "engine/postscript/ps_text.h"

#include <charconv>

void PSText::add(double number) {
    constexpr int kDecimals = 4;
    char digits[400];  // the longest double has 309 before the point
    const char* end =
        std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, kDecimals).ptr;
    while (end[-1] == '0') --end;
    if (end[-1] == '.') --end;
    (text_ += std::string_view(digits, end)) += ' ';
}

PSText& PSText::character(uint8_t code) {
    if (code >= 0x20 && code < 0x7F) {
        if (code == '(' || code == ')' || code == '\\') text_ += '\\';
        text_ += char(code);
    } else {
        // All three digits, or one that follows would be taken for a part of it.
        for (const char c :
             {'\\', char('0' + (code >> 6)), char('0' + (code >> 3 & 7)), char('0' + (code & 7))})
            text_ += c;
    }
    return *this;
}

std::string ps_comment(std::string_view text) {
    std::string line;
    for (const char c : text) line += uint8_t(c) < 0x20 || c == 0x7F ? ' ' : c;
    return line;
}
