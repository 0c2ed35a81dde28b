#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "engine/records/rounding.h"

// The volume of an audio track is stored in millibels, hundredths of a decibel. Its fader stands at 152 for
// 0 dB, at 215 for the loudest, 6.02 dB, and at 0 for silence.

inline constexpr int16_t kNoSoundmB = INT16_MIN, kSoftestmB = -14400, kLoudestmB = 602;
inline constexpr int kFaderUnity = 152, kFaderTop = 215;

inline double mB2dB(int millibels) { return millibels / 100.0; }
inline int mB2GUI(int millibels) {
    return millibels < kSoftestmB ? 0 : rounded(std::pow(10, mB2dB(millibels) / 40) * kFaderUnity);
}
inline double GUI2dB(double place) { return 40 * std::log10(place / kFaderUnity); }
inline int16_t GUI2mB(double place) {
    const double millibels = place > 0 ? GUI2dB(place) * 100 : kNoSoundmB;
    return millibels < kSoftestmB ? kNoSoundmB : int16_t(rounded(std::min<double>(millibels, kLoudestmB)));
}
