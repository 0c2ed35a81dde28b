#pragma once

#include <algorithm>

#include "engine/records/units.h"

// A file can hold any 32-bit value. Distances and times are cut back to these when they are loaded: far
// beyond all music, and small enough for their sums, also as OFIX and enlarged, to fit into 32 bits.
inline constexpr OVPU kFarthestDistance = 1 << 17;
inline constexpr ODU kLongestMeasure = kWholeNote * 512;

constexpr OVPU within_limits(OVPU v) { return std::clamp(v, -kFarthestDistance, kFarthestDistance); }
constexpr OFIX within_limits(OFIX v) { return std::clamp<OFIX>(v, -kFarthestDistance, kFarthestDistance); }
constexpr ODU within_limits(ODU v) { return std::clamp(v, -kLongestMeasure, kLongestMeasure); }

// For the plain numbers of records.
constexpr void limit_distance(int32_t& ovpu) { ovpu = within_limits(OVPU(ovpu)).value; }
constexpr void limit_time(int32_t& odu) { odu = within_limits(ODU(odu)).value; }
