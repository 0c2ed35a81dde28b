#include "engine/utility/texts/time_code.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>

#include "engine/records/rounding.h"

namespace {

int32_t numbers_in_second(SMPTE_TIME_TYPE type) {
    return type == kTimeCode24 ? 24 : type == kTimeCode25 ? 25 : 30;
}

}  // namespace

void MTCFrame::SetFromData(int32_t h, int32_t m, int32_t s, int32_t f, SMPTE_TIME_TYPE kind) {
    const auto below = [](int32_t value, int32_t limit) { return uint8_t(std::clamp(value, 0, limit - 1)); };
    *this = {below(h, 24), below(m, 60), below(s, 60), below(f, numbers_in_second(kind)), kind, 0xFF};
}

int MTCFrame::SetFromMTCMessage(uint8_t data) {
    const int piece = data >> 4 & 7;
    uint8_t& figure = *std::array{&frames, &seconds, &minutes, &hours}[piece / 2];
    const int nibble = data & (piece == 7 ? 0x01 : 0x0F);
    figure = uint8_t(piece % 2 ? nibble << 4 | (figure & 0x0F) : (figure & 0xF0) | nibble);
    if (piece == 7) type = SMPTE_TIME_TYPE(data >> 1 & 3);
    pieces |= uint8_t(1 << piece);
    return piece;
}

int32_t MTCFrame::GetTime() const {
    if (!IsCompleteMessage()) return 0;
    const int64_t all_minutes = hours * 60 + minutes;
    // Two numbers are left out at the start of nine minutes in ten.
    const int64_t dropped = type == kTimeCode29_97Drop ? 2 * (all_minutes - all_minutes / 10) : 0;
    const int64_t count = (all_minutes * 60 + seconds) * numbers_in_second(type) + frames - dropped;
    const bool slow = type == kTimeCode29_97Drop || type == kTimeCode29_97;
    const double rate = slow ? 29.97 : type == kTimeCode29_94 ? 29.94003 : numbers_in_second(type);
    return rounded(double(count) * 1000 / rate);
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
