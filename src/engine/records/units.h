#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <limits>

#include "engine/records/rounding.h"

// A 32-bit whole number with a unit: two units never mix by mistake. Files can hold any value, so sums and
// products stop at the ends of the range, and what is divided by 0 gives 0.
//
//     OVPU x = 24;              constants convert by themselves, also in x + 12 and calls
//     OVPU y = OVPU(count);     a variable names the unit it is in
//     OVPU z = x * 3 / 2;       whole factors: like int, truncating
//     OVPU w = x * 0.75;        fractions: to the nearest, halves away from zero
//     OFIX f = x;               exact; the way back is to_ovpu(f), which rounds
//     if (x > limit) ...        comparisons take plain numbers too
//     int32_t raw = x.value;    for records, formulas over several units, and texts; double(x) works too
template <class Tag>
struct Unit {
    int32_t value = 0;

    constexpr Unit() = default;
    explicit constexpr Unit(int32_t v) : value(v) {}
    template <std::integral N>
    explicit constexpr Unit(N v) : value(saturated<int32_t>(int64_t(v))) {}
    template <std::floating_point N>
    explicit constexpr Unit(N v) : value(rounded(v)) {}
    template <std::same_as<int> Constant>
    consteval Unit(Constant constant) : value(constant) {}
    template <class From>
    requires requires { Tag::per(From()); }
    constexpr Unit(Unit<From> from) : value(saturated<int32_t>(int64_t(from.value) * Tag::per(From()))) {}

    static constexpr Unit max() { return Unit(std::numeric_limits<int32_t>::max()); }
    static constexpr Unit min() { return Unit(std::numeric_limits<int32_t>::min()); }

    template <class Number>
    requires std::is_arithmetic_v<Number>
    explicit constexpr operator Number() const { return Number(value); }

    friend constexpr bool operator==(Unit, Unit) = default;
    friend constexpr auto operator<=>(Unit, Unit) = default;
    friend constexpr auto operator<=>(Unit a, int b) { return a.value <=> b; }
    friend constexpr bool operator==(Unit a, int b) { return a.value == b; }

    friend constexpr Unit operator+(Unit a, Unit b) { return Unit(int64_t(a.value) + b.value); }
    friend constexpr Unit operator-(Unit a, Unit b) { return Unit(int64_t(a.value) - b.value); }
    friend constexpr Unit operator-(Unit a) { return Unit(-int64_t(a.value)); }
    friend constexpr Unit operator%(Unit a, Unit b) { return Unit(b.value ? int64_t(a.value) % b.value : 0); }
    friend constexpr int32_t operator/(Unit a, Unit b) { return (a / b.value).value; }

    template <std::integral N>
    friend constexpr Unit operator*(Unit a, N n) {
        return Unit(int64_t(a.value) * int32_t(n));
    }
    template <std::integral N>
    friend constexpr Unit operator*(N n, Unit a) {
        return a * n;
    }
    template <std::integral N>
    friend constexpr Unit operator/(Unit a, N n) {
        const auto by = int32_t(n);
        return by == 0 ? Unit() : by == -1 ? -a : Unit(a.value / by);
    }
    template <std::floating_point N>
    friend constexpr Unit operator*(Unit a, N n) {
        return Unit(rounded(double(a.value) * n));
    }
    template <std::floating_point N>
    friend constexpr Unit operator*(N n, Unit a) {
        return a * n;
    }
    template <std::floating_point N>
    friend constexpr Unit operator/(Unit a, N n) {
        return Unit(rounded(double(a.value) / n));
    }

    constexpr Unit& operator+=(Unit b) { return *this = *this + b; }
    constexpr Unit& operator-=(Unit b) { return *this = *this - b; }
    template <class N>
    constexpr Unit& operator*=(N n) {
        return *this = *this * n;
    }
    template <class N>
    constexpr Unit& operator/=(N n) {
        return *this = *this / n;
    }

    // Tests and logs print the bare number.
    template <class Stream>
    friend auto operator<<(Stream& out, Unit a) -> decltype(out << a.value) {
        return out << a.value;
    }
};

struct OduTag {};
struct OvpuTag {};
struct DotTag {};
struct OfixTag {
    static constexpr int per(OvpuTag) { return 64; }
};
struct HfixTag {
    static constexpr int per(DotTag) { return 64; }
};

using ODU = Unit<OduTag>;    // time: 1024 to the quarter note
using OVPU = Unit<OvpuTag>;  // distance: 288 to the inch, 24 to the staff space
using OFIX = Unit<OfixTag>;  // 1/64 OVPU
using DUNIT = Unit<DotTag>;  // one dot of the device at the current scaling; y goes down
using HUNIT = DUNIT;         // the same, counted from the page's origin; y goes up
using HFIX = Unit<HfixTag>;  // 1/64 HUNIT

inline constexpr ODU kQuarterNote = 1024;
inline constexpr ODU kWholeNote = 4096;
inline constexpr OVPU kOvpuPerInch = 288;
inline constexpr OVPU kOvpuPerPoint = 4;
inline constexpr OVPU kStaffSpace = 24;

// To the nearest OVPU, halves away from zero.
constexpr OVPU to_ovpu(OFIX v) { return OVPU(scaled(v.value, 1, 64)); }

// A distance or place between the whole units, in OVPU: what drawing takes. Every document unit becomes one
// by itself; a plain whole number doesn't, since it could count OVPU or OFIX.
struct EFLOAT {
    float value = 0;

    constexpr EFLOAT() = default;
    constexpr EFLOAT(OVPU v) : value(float(v.value)) {}
    constexpr EFLOAT(OFIX v) : value(float(v.value) / 64) {}
    template <std::floating_point N>
    constexpr EFLOAT(N v) : value(float(v)) {}
    template <std::same_as<int> Constant>
    consteval EFLOAT(Constant zero) : value(0) {
        if (zero != 0) throw "say OVPU(n) or OFIX(n)";
    }
    constexpr operator float() const { return value; }
};

// To the nearest OFIX, halves away from zero.
constexpr OFIX to_ofix(float v) { return OFIX(v * 64); }

// v * numerator / denominator without overflow on the way, to the nearest.
template <class Tag>
constexpr Unit<Tag> scaled(Unit<Tag> v, int64_t numerator, int64_t denominator) {
    return Unit<Tag>(scaled(v.value, numerator, denominator));
}
