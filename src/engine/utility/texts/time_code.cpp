#include "engine/utility/texts/time_code.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

void MTCFrame::SetFromData(int32_t h, int32_t m, int32_t s, int32_t f, SMPTE_TIME_TYPE kind) {
    const auto below = [](int32_t value, int32_t limit) { return uint8_t(std::clamp(value, 0, limit - 1)); };
    const int32_t rate = kind == kTimeCode24 ? 24 : kind == kTimeCode25 ? 25 : 30;
    *this = {below(h, 24), below(m, 60), below(s, 60), below(f, rate), kind};
}

std::string MTCFrame::FormatTime(bool with_hours) const {
    char text[16];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", minutes, seconds, frames);
    return with_hours ? std::to_string(hours) + ':' + text : text;
}

MTCFrame ReadTimeCode(const std::string& text, SMPTE_TIME_TYPE type) {
    int32_t figures[4] = {};
    const char* at = text.c_str();
    for (int32_t& figure : figures) {
        char* end;
        figure = int32_t(std::clamp<long>(std::strtol(at, &end, 10), 0, INT32_MAX));
        if (*end != ':') break;
        at = end + 1;
    }
    MTCFrame frame;
    frame.SetFromData(figures[0], figures[1], figures[2], figures[3], type);
    return frame;
}
