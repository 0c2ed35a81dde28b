#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdlib>
#include <optional>
#include <string_view>

#include "engine/records/rounding.h"
#include "engine/score/asks.h"
#include "engine/score/measures/measure_numbers.h"

// A region writes its numbers with digits of its own, or as letters: Z, AA, AB.

namespace {

constexpr size_t kLongestShown = 18;  // what dialogs have room for
bool translates = true;

struct Digits {
    int base, first;
    bool letters;

    explicit Digits(const MeasNumbRegion& region)
        : base(region.base >= 2 && region.base <= 36 ? region.base : 10),
          first(region.firstChar ? region.firstChar : '0'),
          letters(!(region.options & kNumberIsPlain) && first != '0') {}

    std::string write(int32_t number) const {
        if (letters && number < 0) return {};
        std::string text;
        int64_t rest = std::abs(int64_t(number));
        do {
            text.insert(text.begin(), char(first + rest % base));
            rest = rest / base - letters;
        } while (letters ? rest >= 0 : rest > 0);
        return number < 0 ? '-' + text : text;
    }

    std::optional<int32_t> read(std::string_view text) const {
        const bool negative = !letters && text.starts_with('-');
        if (negative) text.remove_prefix(1);
        if (text.empty() || text.size() > 9) return {};
        int64_t number = 0;
        for (const char character : text) {
            int digit = -1;
            for (int i = 0; i < base && digit < 0; ++i)
                if (std::tolower(uint8_t(character)) == std::tolower(uint8_t(first + i))) digit = i;
            if (digit < 0) return {};
            number = number * base + digit + letters;
            if (number > INT32_MAX) return {};
        }
        return int32_t((negative ? -number : number) - letters);
    }
};

std::string_view trimmed(std::string_view text) {
    const size_t start = text.find_first_not_of(' ');
    return start == text.npos ? std::string_view()
                              : text.substr(start, text.find_last_not_of(' ') + 1 - start);
}

template <size_t n>
std::string_view fixed_text(const char (&field)[n]) {
    return {field, size_t(std::find(field, field + n, '\0') - field)};
}

bool same_text(std::string_view a, std::string_view b) {
    return std::ranges::equal(
        a, b, {}, [](char c) { return std::tolower(uint8_t(c)); },
        [](char c) { return std::tolower(uint8_t(c)); });
}

// The measure that a region's number names, 0 when it has none of that name.
int32_t find_measure(const MeasNumbRegion& region, std::string_view text) {
    const std::string_view prefix = trimmed(fixed_text(region.prefix)),
                           suffix = trimmed(fixed_text(region.suffix));
    if (text.size() >= prefix.size() && same_text(text.substr(0, prefix.size()), prefix))
        text.remove_prefix(prefix.size());
    if (text.size() >= suffix.size() && same_text(text.substr(text.size() - suffix.size()), suffix))
        text.remove_suffix(suffix.size());
    const std::optional<int32_t> number = Digits(region).read(trimmed(text));
    if (!number) return 0;
    const int64_t measure = int64_t(*number) - region.number_of(0);
    return measure >= std::max<int>(region.startMeas, 1) && measure < region.endMeas ? int32_t(measure) : 0;
}

// The region that names a measure in dialogs: one with times doesn't.
int16_t find_naming_region(int16_t measure, MeasNumbRegion& region) {
    for (int16_t i = 0; region.LoadMeasNumbRegion(i); ++i)
        if (region.holds(measure) && !(region.options & kNumberIsTime)) return i;
    return -1;
}

int16_t leading_number(std::string_view text) {
    int32_t number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return saturated<int16_t>(number);
}

}  // namespace

std::string MeasNumbRegion::BuildNumberText(int16_t measure, int16_t last) const {
    std::string text(fixed_text(prefix));
    if (options & kNumberIsTime) {
        bool hours;
        const int16_t style = GetMeasureNumberTimeStyle(hours);
        text += GetMeasureTimeText(measure, style, hours);
    } else {
        const Digits digits(*this);
        const bool range = last && options & kNumbersOnMeasureRests;
        if (range && restBefore) text += char(restBefore);
        text += digits.write(number_of(measure));
        if (range) text += '-' + digits.write(number_of(last));
        if (range && restAfter) text += char(restAfter);
    }
    return text.append(fixed_text(suffix));
}

std::string MeasureNumberToMeasureStr(int16_t measure, bool translate) {
    const std::string own = std::to_string(measure);
    if (!translate || measure < 1) return own;
    MeasNumbRegion region;
    if (find_naming_region(measure, region) >= 0) {
        const std::string text(trimmed(region.BuildNumberText(measure)));
        // The fields have the characters of their font; what isn't ASCII could look different in a dialog.
        const bool readable = std::ranges::all_of(text, [](char c) { return c >= ' ' && c < 127; });
        if (readable && text.size() <= kLongestShown && MeasureStrToMeasureNumber(text, true) == measure)
            return text;
    }
    return '#' + own;
}
std::string MeasureNumberToMeasureStr(int16_t measure) {
    return MeasureNumberToMeasureStr(measure, GetTranslateMeasureNumbers());
}

int16_t MeasureStrToMeasureNumber(const std::string& typed, bool translate) {
    const std::string_view text = trimmed(typed);
    if (text.starts_with('#')) return leading_number(text.substr(1));
    int32_t found = 0;
    MeasNumbRegion region, naming;
    for (int16_t i = 0; translate && region.LoadMeasNumbRegion(i); ++i) {
        if (region.options & kNumberIsTime) continue;
        const int32_t measure = find_measure(region, text);
        if (measure && (!found || measure < found) && find_naming_region(int16_t(measure), naming) == i)
            found = measure;
    }
    return found ? int16_t(found) : leading_number(text);
}

bool GetTranslateMeasureNumbers() { return translates; }
void SetTranslateMeasureNumbers(bool on) { translates = on; }
