#include "engine/utility/texts/times.h"

#include <cmath>
#include <cstdlib>

#include "engine/records/rounding.h"
#include "platform/texts.h"

namespace {

constexpr int64_t kSecond = 1000, kMinute = 60 * kSecond, kHour = 60 * kMinute;
constexpr double kSwingPerPercent = 10.24;

// The arguments are hours, minutes within the hour, all minutes, seconds, and the fraction.
constexpr struct {
    const char* pattern;
    int64_t step;  // in milliseconds
} kFormats[] = {
    {"%3$3d:%4$02d", kSecond},           {"%1$02d:%2$02d:%4$02d", kSecond},
    {"%1$02d:%2$02d:%4$02d.%5$03d", 1},  {"%1$02d:%2$02d", kMinute},
    {"%3$3d'%4$02d\"", kSecond},         {"%3$3d", kMinute},
    {"%1$02d:%2$02d:%4$02d.%5$02d", 10}, {"%1$02d:%2$02d:%4$02d.%5$d", 100},
    {"%2$02d:%4$02d.%5$03d", 1},         {"%2$02d:%4$02d.%5$02d", 10},
    {"%2$02d:%4$02d.%5$d", 100},
};

int64_t nearest(int64_t time, int64_t step) { return (time + step / 2) / step * step; }

}  // namespace

std::string FormatTime(int32_t milliseconds, ETIMEFORMAT format) {
    const auto& [pattern, step] =
        kFormats[size_t(format) < std::size(kFormats) ? format : kMinutesSecondsMarked];
    const int64_t time = nearest(nearest(std::abs(int64_t(milliseconds)), std::min(step, kSecond)), step);
    return (milliseconds < 0 ? "-" : "") +
           platform::fill_text(pattern, {time / kHour, time % kHour / kMinute, time / kMinute,
                                         time % kMinute / kSecond, time % kSecond / step});
}

int32_t ReadTime(const std::string& text) {
    const char* at = text.c_str();
    double time = 0;
    for (const int64_t unit : {kHour, kMinute, kSecond}) {
        char* end;
        time += std::abs(std::strtod(at, &end)) * double(unit);
        if (*end != ':') break;
        at = end + 1;
    }
    return rounded(text.find('-') == text.npos ? time : -time);
}

double SwingToDouble(int16_t swing) { return swing / kSwingPerPercent; }
int16_t DoubleToSwing(double percent) { return saturated<int16_t>(rounded(percent * kSwingPerPercent)); }
