#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Numbers, dates, paper and the order of texts as the user's language and country have them.

// The sign between the whole and the fraction of a number. Read once; `refresh` reads it again.
std::string GetDecimalSeparator(bool refresh = false);
// "2.5" to the user's "2,5" and back. Both change and answer the text. Whoever types a comma means a
// fraction, on an English desktop too.
std::string& DecimalToLocal(std::string& number);
std::string& LocalToDecimal(std::string& number);

// Whether the country of the user's desktop writes on A4, as against Letter.
bool CountryHasA4();
// The paper of all new scores. Tools and tests choose it themselves.
inline bool PaperIsA4 = CountryHasA4();

// A day as files hold it: the year since 1900, the month and the day; three zeros are no date.
struct OrvenaDate {
    uint8_t year = 0, month = 0, day = 0;
    bool operator==(const OrvenaDate&) const = default;
};
static_assert(sizeof(OrvenaDate) == 3);

enum EDATEFORM : int32_t { kShortDate = 0, kLongDate = 1, kAbbreviatedDate = 2 };

OrvenaDate GetCurrentOrvenaDate();
// Empty for no date.
std::string FormatOrvenaDate(const OrvenaDate& date, EDATEFORM form);
std::string FormatCurrentOrvenaDate(EDATEFORM form);
std::string FormatCurrentOrvenaTime(bool with_seconds);

// Below, at or above 0 as the first text sorts before, with or after the second in the user's language.
int32_t HardTextOrder(std::string_view a, std::string_view b);
