#include "engine/utility/texts/texts.h"

#include <cstring>

std::string HardGetString(int32_t id) { return std::string(platform::text(id >> 16, id & 0xFFFF)); }

char* HardGetString(int32_t id, char* text, int size) {
    if (size <= 0) return nullptr;
    const std::string_view found = platform::cut_text(platform::text(id >> 16, id & 0xFFFF), size - 1);
    std::memcpy(text, found.data(), found.size());
    text[found.size()] = 0;
    return text;
}

void HardGetPString(int32_t id, uint8_t* text) {
    const std::string_view found = platform::cut_text(platform::text(id >> 16, id & 0xFFFF), 255);
    text[0] = static_cast<uint8_t>(found.size());
    std::memcpy(text + 1, found.data(), found.size());
}
