#include "engine/utility/texts/counted_string.h"

#include <cstring>
#include <string>

#include "platform/texts.h"

namespace {
constexpr size_t kLongest = 255;
}

void pstrcpy(uint8_t* to, std::string_view text) {
    text = platform::cut_text(text, kLongest);
    std::memmove(to + 1, text.data(), text.size());
    to[0] = static_cast<uint8_t>(text.size());
}

void pstrcat(uint8_t* to, std::string_view text) {
    text = platform::cut_text(text, kLongest - to[0]);
    std::memmove(to + 1 + to[0], text.data(), text.size());
    to[0] += static_cast<uint8_t>(text.size());
}

void appendi2pstr(uint8_t* to, int16_t number) { pstrcat(to, std::to_string(number)); }

uint8_t* ectops(char* text) {
    auto* counted = reinterpret_cast<uint8_t*>(text);
    pstrcpy(counted, std::string_view(text));
    return counted;
}

int32_t eptocs(uint8_t* counted) {
    const int32_t length = counted[0];
    std::memmove(counted, counted + 1, length);
    counted[length] = 0;
    return length;
}
