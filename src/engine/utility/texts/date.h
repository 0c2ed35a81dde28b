#pragma once

#include <cstdint>

#include "engine/utility/texts/char_string.h"

namespace Brightplay {

// A date as the text 12/31/1999 (month, day, year), or 00/00/0000 for no date.
class DateStr {
public:
    DateStr() = default;
    DateStr(int32_t month, int32_t day, int32_t year) { SetDate(month, day, year); }

    // Years below 100 are those of 1900. What is no date gives no date, and false; 0, 0, 0 is valid.
    bool SetDate(int32_t month, int32_t day, int32_t year);
    const CharString& text() const { return text_; }

private:
    CharString text_ = "00/00/0000";
};

}  // namespace Brightplay
