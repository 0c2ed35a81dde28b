#include "engine/utility/texts/date.h"

#include <chrono>
#include <cstdio>

namespace Brightplay {

bool DateStr::SetDate(int32_t month, int32_t day, int32_t year) {
    text_ = "00/00/0000";
    if (month == 0 && day == 0 && year == 0) return true;
    if (year >= 1 && year < 100) year += 1900;
    if (year < 1000 || year > 9999 || month < 1 || month > 12 || day < 1 || day > 31) return false;
    using namespace std::chrono;
    if (!year_month_day(std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)).ok())
        return false;
    char text[16];
    std::snprintf(text, sizeof text, "%02d/%02d/%04d", month, day, year);
    text_ = text;
    return true;
}

}  // namespace Brightplay
