#pragma once

#include <cstdint>
#include <string>

// Times and swing as a person reads and types them.

enum ETIMEFORMAT : int16_t {
    kMinutesSeconds = 0,         // 62:03
    kHoursMinutesSeconds = 1,    // 01:02:03
    kHoursToMilliseconds = 2,    // 01:02:03.250
    kHoursMinutes = 3,           // 01:02
    kMinutesSecondsMarked = 4,   // 62'03"
    kMinutes = 5,                // 62
    kHoursToHundredths = 6,      // 01:02:03.25
    kHoursToTenths = 7,          // 01:02:03.3
    kMinutesToMilliseconds = 8,  // 02:03.250; these three leave the hours out
    kMinutesToHundredths = 9,    // 02:03.25
    kMinutesToTenths = 10,       // 02:03.3
};

// Rounded to the last figure shown.
std::string FormatTime(int32_t milliseconds, ETIMEFORMAT format);
// Hours, minutes and seconds between colons, as far as they are given, in milliseconds.
int32_t ReadTime(const std::string& text);

// Stored, 1024 is 100 percent.
double SwingToDouble(int16_t swing);
int16_t DoubleToSwing(double percent);
