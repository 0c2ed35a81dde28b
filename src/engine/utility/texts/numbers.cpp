#include "engine/utility/texts/numbers.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "engine/records/rounding.h"

int16_t erandom() {
    static std::mt19937 generator{std::random_device{}()};
    return static_cast<int16_t>(generator());
}

int16_t erandom(int16_t one_end, int16_t other_end) {
    const auto [low, high] = std::minmax(one_end, other_end);
    const int64_t choices = high - low + 1;
    return static_cast<int16_t>(low + (choices * (erandom() + 32768) >> 16));
}

uint16_t eisqrt(uint32_t n) { return static_cast<uint16_t>(std::sqrt(static_cast<double>(n))); }

int32_t slopevert(int32_t run, int32_t rise, int32_t x0, int32_t y0, int32_t x) {
    if (run == 0) return y0;
    return saturated<int32_t>(y0 + std::llround(double(rise) * (double(x) - x0) / run));
}

float slopevertEFLOAT(int32_t run, int32_t rise, float x0, float y0, float x) {
    return run == 0 ? y0 : y0 + (x - x0) * float(rise) / float(run);
}

namespace {

bool is_digit(char c) { return c >= '0' && c <= '9'; }

int16_t read_number(const char*& text) {
    int32_t number = 0;
    for (; is_digit(*text); ++text) number = std::min(number * 10 + (*text - '0'), 32767);
    return static_cast<int16_t>(number);
}

}  // namespace

const char* GetRangeFromString(const char* text, int16_t& first, int16_t& last) {
    while (*text && !is_digit(*text)) ++text;
    first = last = read_number(text);
    const char* next = text;
    while (*next && *next != '-' && !is_digit(*next)) ++next;
    if (*next != '-') return next;
    while (*next && !is_digit(*next)) ++next;
    last = read_number(next);
    return next;
}
