#include "engine/utility/texts/local_forms.h"

#include <langinfo.h>
#include <locale.h>
#include <unicode/coll.h>
#include <unicode/datefmt.h>

#include <algorithm>
#include <ctime>
#include <memory>

#include "engine/utility/texts/entities.h"

namespace {

std::string read_separator() {
    const locale_t user = ::newlocale(LC_NUMERIC_MASK, "", nullptr);
    if (!user) return ".";
    const std::string separator = ::nl_langinfo_l(RADIXCHAR, user);
    ::freelocale(user);
    return separator.empty() ? "." : separator;
}

std::string format(const std::tm& time, icu::DateFormat* form) {
    const std::unique_ptr<icu::DateFormat> owned(form);
    std::tm copy = time;
    copy.tm_isdst = -1;
    icu::UnicodeString text;
    std::string utf8;
    if (form) form->format(static_cast<UDate>(std::mktime(&copy)) * 1000, text).toUTF8String(utf8);
    replace_all(utf8, "\u202F", " ");  // stands before AM and PM, and few fonts of documents have it
    return utf8;
}

std::tm now() {
    const std::time_t seconds = std::time(nullptr);
    std::tm time = {};
    ::localtime_r(&seconds, &time);
    return time;
}

}  // namespace

// Without a country the C library has the paper of the standard, which then nobody chose.
bool CountryHasA4() {
    constexpr int kHeightOfA4 = 297;  // millimetres
    const locale_t user = ::newlocale(LC_PAPER_MASK, "", nullptr);
    if (!user) return false;
    const std::string name = ::nl_langinfo_l(_NL_LOCALE_NAME(LC_PAPER), user);
    // An int stands where other answers have a pointer.
    const int height = int(reinterpret_cast<intptr_t>(::nl_langinfo_l(_NL_PAPER_HEIGHT, user)));
    ::freelocale(user);
    return height == kHeightOfA4 && name != "C" && !name.starts_with("C.");
}

std::string GetDecimalSeparator(bool refresh) {
    static std::string separator = read_separator();
    if (refresh) separator = read_separator();
    return separator;
}

std::string& DecimalToLocal(std::string& number) {
    replace_all(number, ".", GetDecimalSeparator());
    return number;
}

std::string& LocalToDecimal(std::string& number) {
    replace_all(number, GetDecimalSeparator(), ".");
    replace_all(number, ",", ".");
    return number;
}

OrvenaDate GetCurrentOrvenaDate() {
    const std::tm today = now();
    return {static_cast<uint8_t>(today.tm_year), static_cast<uint8_t>(today.tm_mon + 1),
            static_cast<uint8_t>(today.tm_mday)};
}

std::string FormatOrvenaDate(const OrvenaDate& date, EDATEFORM form) {
    if (date.year == 0 || date.month == 0 || date.day == 0) return {};
    std::tm day = {};
    day.tm_year = date.year;
    day.tm_mon = date.month - 1;
    day.tm_mday = date.day;
    const auto style = form == kLongDate    ? icu::DateFormat::kLong
                       : form == kShortDate ? icu::DateFormat::kShort
                                            : icu::DateFormat::kMedium;
    return format(day, icu::DateFormat::createDateInstance(style));
}

std::string FormatCurrentOrvenaDate(EDATEFORM form) { return FormatOrvenaDate(GetCurrentOrvenaDate(), form); }

std::string FormatCurrentOrvenaTime(bool with_seconds) {
    return format(now(), icu::DateFormat::createTimeInstance(with_seconds ? icu::DateFormat::kMedium
                                                                          : icu::DateFormat::kShort));
}

int32_t HardTextOrder(std::string_view a, std::string_view b) {
    static UErrorCode error = U_ZERO_ERROR;
    static const std::unique_ptr<icu::Collator> collator(icu::Collator::createInstance(error));
    if (U_FAILURE(error)) return a.compare(b);
    UErrorCode ignored = U_ZERO_ERROR;
    return collator->compareUTF8({a.data(), static_cast<int32_t>(a.size())},
                                 {b.data(), static_cast<int32_t>(b.size())}, ignored);
}
