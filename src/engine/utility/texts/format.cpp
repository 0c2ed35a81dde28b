#include "engine/utility/texts/format.h"

#include <cstdio>
#include <cstring>

namespace {

// The length of a UTF-8 text without the first bytes of a character that was cut.
size_t whole_characters(const char* text, size_t length) {
    size_t last = length;
    while (last > 0 && (text[last - 1] & 0xC0) == 0x80) --last;
    if (last == 0) return length;
    const auto lead = static_cast<unsigned char>(text[last - 1]);
    const size_t needed = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC0 ? 2 : 1;
    return last - 1 + needed > length ? last - 1 : length;
}

}  // namespace

int evsprintf(char* text, size_t size, const char* format, va_list arguments) {
    const int length = std::vsnprintf(text, size, format, arguments);
    if (size > 0 && length >= static_cast<int>(size)) text[whole_characters(text, size - 1)] = 0;
    return length;
}

int esprintf(char* text, size_t size, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = evsprintf(text, size, format, arguments);
    va_end(arguments);
    return length;
}

char* eftoa(double value, char* text, int size, int precision) {
    if (size <= 0) return text;
    esprintf(text, static_cast<size_t>(size), "%.*f", precision, value);
    if (std::strchr(text, '.')) {
        char* end = text + std::strlen(text);
        while (end[-1] == '0') --end;
        if (end[-1] == '.') --end;
        *end = 0;
    }
    return text;
}
