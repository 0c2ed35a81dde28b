#pragma once

#include <cstdint>
#include <limits>
#include <type_traits>
#include <utility>

// Narrows to a smaller integer; what doesn't fit becomes the nearest value that does.
template <class To, class From>
constexpr To saturated(From v) {
    using Limits = std::numeric_limits<To>;
    if constexpr (std::is_integral_v<From>) {
        if (std::cmp_less(v, Limits::min())) return Limits::min();
        if (std::cmp_greater(v, Limits::max())) return Limits::max();
    } else {
        if (v < From(Limits::min())) return Limits::min();
        if (v > From(Limits::max())) return Limits::max();
    }
    return To(v);
}

// The nearest whole number; halves go away from zero. Saturates, and not-a-number gives 0.
constexpr int32_t rounded(double v) {
    if (!(v == v)) return 0;
    return saturated<int32_t>(v < 0 ? v - 0.5 : v + 0.5);
}

// The same in float arithmetic, where stored or compared results depend on it.
constexpr int32_t rounded(float v) {
    if (!(v == v)) return 0;
    return saturated<int32_t>(double(v < 0 ? v - 0.5f : v + 0.5f));
}

// v * numerator / denominator to the nearest whole number, halves away from zero. 0 for a zero denominator.
constexpr int32_t scaled(int64_t v, int64_t numerator, int64_t denominator) {
    if (denominator == 0) return 0;
    if (denominator < 0) numerator = -numerator, denominator = -denominator;
    const int64_t product = v * numerator;
    const int64_t half = denominator / 2;
    return saturated<int32_t>(product < 0 ? -((-product + half) / denominator)
                                          : (product + half) / denominator);
}
