#include "platform/texts.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "platform/files/resources.h"

namespace platform {

std::string_view text(int list, int index) {
    const std::string_view packed = resource("texts", list);
    uint32_t end, place[2];
    if (packed.size() < sizeof end) return {};
    std::memcpy(&end, packed.data(), sizeof end);
    if (index < 0 || static_cast<uint32_t>(index) >= end) return {};
    if (packed.size() / sizeof end < index + size_t(3)) return {};  // of a plug-in, damaged
    std::memcpy(place, packed.data() + sizeof end * (1 + index), sizeof place);
    if (place[0] > place[1] || place[1] > packed.size()) return {};
    return packed.substr(place[0], place[1] - place[0]);
}

std::string_view cut_text(std::string_view text, size_t bytes) {
    if (text.size() <= bytes) return text;
    while (bytes > 0 && (text[bytes] & 0xC0) == 0x80) --bytes;  // a byte within a character
    return text.substr(0, bytes);
}

void TextArgument::append_to(std::string& out, std::string flags, char letter) const {
    const auto print = [&](const char* size, char conversion, auto value) {
        const std::string format = "%" + flags + size + conversion;
        char buffer[512];
        const int length = std::snprintf(buffer, sizeof buffer, format.c_str(), value);
        if (length > 0) out.append(buffer, std::min<size_t>(length, sizeof buffer - 1));
    };
    if (const auto* text = std::get_if<std::string_view>(&value_)) {
        out += *text;
    } else if (const auto* character = std::get_if<char>(&value_)) {
        out += *character;
    } else if (const auto* decimal = std::get_if<double>(&value_)) {
        print("", letter == 'f' ? 'f' : 'g', *decimal);
    } else {
        print("ll", 'd', std::get<long long>(value_));
    }
}

std::string fill_text(std::string_view format, std::initializer_list<TextArgument> arguments) {
    std::string out;
    size_t next = 0;
    for (size_t at = 0; at < format.size(); ++at) {
        if (format[at] != '%') {
            out += format[at];
            continue;
        }
        size_t end = format.find_first_not_of("-+0123456789.#$", at + 1);
        if (end == format.npos) break;
        std::string flags(format.substr(at + 1, end - at - 1));
        const char letter = format[at = end];
        if (letter == '%') {
            out += '%';
            continue;
        }
        size_t which = next++;
        if (const size_t dollar = flags.find('$'); dollar != flags.npos) {
            which = std::strtoul(flags.c_str(), nullptr, 10) - 1;
            flags.erase(0, dollar + 1);
        }
        if (which < arguments.size()) arguments.begin()[which].append_to(out, flags, letter);
    }
    return out;
}

}  // namespace platform
