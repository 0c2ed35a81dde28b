#include "app/dialogs/items/user_units.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>

#include "engine/utility/texts/format.h"

EUNIT UnitsOfMeasurement = kUnitInches;

namespace {

constexpr double kCentimeter = 288 / 2.54;
constexpr int kPointsPerPica = 12;

EUNIT settled(EUNIT unit) { return unit == kUserUnit ? UnitsOfMeasurement : unit; }

std::string decimal(double value, int places) {
    char text[340];  // the largest double has 309 digits before its point
    return eftoa(fround(value, std::pow(10, -places)), text, sizeof text, places);
}

std::string picas_and_points(double ovpus) {
    const double points = fround(std::abs(ovpus) / ovpus_per(kUnitPoints), 0.0001);
    const double picas = std::floor(points / kPointsPerPica);
    return (ovpus < 0 && points > 0 ? "-" : "") + decimal(picas, 1) + "p" +
           decimal(points - picas * kPointsPerPica, 4);
}

// An "e" behind it is a unit, no exponent.
double leading_number(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" +"), text.size()));
    text = text.substr(0, text.find_first_not_of("-0123456789."));
    double number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number, std::chars_format::fixed);
    return number;
}

// `points` is what follows the "p". One minus, wherever it stands, counts for the whole.
double picas(std::string_view text, std::string_view points) {
    const double ovpus = std::abs(leading_number(text)) * ovpus_per(kUnitPicas) +
                         std::abs(leading_number(points)) * ovpus_per(kUnitPoints);
    return text.find('-') == text.npos ? ovpus : -ovpus;
}

}  // namespace

double ovpus_per(EUNIT unit) {
    constexpr double kSizes[] = {1, 1, 288, kCentimeter, 4, 48, 24, 36};
    const size_t known = size_t(settled(unit));
    return known < std::size(kSizes) ? kSizes[known] : 1;
}

double fround(double x, double step) { return step * std::floor(x / step + 0.5); }

std::string OVPUsToUserUnits(double ovpus, EUNIT unit) {
    return settled(unit) == kUnitPicas ? picas_and_points(ovpus) : decimal(ovpus / ovpus_per(unit), 5);
}

double UserUnitsToOVPUs(std::string_view text, EUNIT unit) {
    const double number = leading_number(text);
    const size_t suffix = text.find_first_of("\"iIcCmMpPeEsS");
    if (suffix == text.npos) return settled(unit) == kUnitPicas ? picas(text, {}) : number * ovpus_per(unit);
    switch (std::tolower(text[suffix])) {
        case 'c':
            return number * kCentimeter;
        case 'm':
            return number * kCentimeter / 10;
        case 'e':
            return number;
        case 's':
            return number * ovpus_per(kUnitSpaces);
        case 'p':
            if (text.find_first_of("tT", suffix) != text.npos) return number * ovpus_per(kUnitPoints);
            return picas(text, text.substr(suffix + 1));
        default:
            return number * ovpus_per(kUnitInches);
    }
}

OVPU UserUnitsToOVPUsLong(std::string_view text, EUNIT unit) {
    return OVPU(fround(UserUnitsToOVPUs(text, unit), 1));
}
