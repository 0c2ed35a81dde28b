#include "wavbox/pitch_tracker.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "wavbox/frame_clock.h"
#include "wavbox/midi_numbers.h"

namespace wavbox {

namespace {

constexpr int kReadingsOfANote = 4;
constexpr float kGate = 0.002f;          // softer windows hold no note
constexpr float kAperiodicity = 0.15f;   // YIN's threshold
constexpr float kRiseOfAnAttack = 2.5f;  // of the loudness, where a key is struck again
constexpr int kKeyOfA = 69, kLowestKey = 24, kHighestKey = 108;
// How far a held note may stray, in semitones. A voice wavers.
constexpr double kLeeway = 0.6, kLeewayOfVoice = 0.8;
constexpr int kWheelCentre = 8192, kWheelPerSemitone = 4096, kLeastWheelMove = 128;

// 0 at 60 dB below full scale and less, 127 at full scale.
int32_t on_midi_scale(float amplitude) {
    return amplitude > 0.001f ? std::min(int32_t(127 * (1 + std::log10(amplitude) / 3)), 127) : 0;
}

// The length is a multiple of 8; as many sums let the processor work side by side.
float squared_distance(const float* a, const float* b, int length) {
    float sums[8] = {};
    for (int at = 0; at < length; at += 8)
        for (int lane = 0; lane < 8; ++lane)
            sums[lane] += (a[at + lane] - b[at + lane]) * (a[at + lane] - b[at + lane]);
    return std::accumulate(std::begin(sums), std::end(sums), 0.0f);
}

}  // namespace

void PitchTracker::listen(std::span<const float> samples, double moment) {
    const float gain = float(volume) / kUnitGain;
    for (size_t at = 0; at < samples.size(); ++at) {
        window_[filled_++] = samples[at] * gain;
        if (filled_ < kWindow) continue;
        read_window(moment - double(samples.size() - 1 - at) * 1000 / rate_);
        std::copy(window_.begin() + kHop, window_.end(), window_.begin());
        filled_ -= kHop;
    }
}

void PitchTracker::finish(double moment) {
    change_note(kNoKey, moment);
    filled_ = equal_readings_ = level = 0;
    candidate_ = kNoKey;
}

void PitchTracker::read_window(double moment) {
    loudness_ =
        std::sqrt(std::inner_product(window_.begin(), window_.end(), window_.begin(), 0.0f) / kWindow);
    level = on_midi_scale(loudness_ * std::sqrt(2.0f));
    const double frames = loudness_ > kGate ? period() : 0;
    const double pitch = frames > 0 ? kKeyOfA + 12 * std::log2(rate_ / frames / pitch_of_a) : kNoKey;
    const int key = key_of(pitch);

    // While a note swells from its start, that is no new attack.
    const bool settled = equal_readings_ >= 4 * kReadingsOfANote;
    const bool struck_again =
        settled && key != kNoKey && key == sounding_ && loudness_ > kRiseOfAnAttack * softest_;
    softest_ = settled ? std::min(softest_, loudness_) : loudness_;
    if (struck_again) change_note(kNoKey, moment);
    if (key != candidate_ || struck_again) candidate_ = key, candidate_since_ = moment, equal_readings_ = 0;

    if (!settled && ++equal_readings_ == kReadingsOfANote && key != sounding_)
        change_note(key, candidate_since_);
    if (sends_bends && key == sounding_ && key != kNoKey) bend(pitch - key, moment);
}

// YIN: the first shift at which the window is much more like itself than at the shifts before. In frames; 0:
// none.
double PitchTracker::period() const {
    constexpr int kCompared = kWindow / 2;
    float sum = 0, before = 0, last = 0, last_ratio = 1;
    for (int shift = 1; shift < kCompared; ++shift) {
        const float distance = squared_distance(window_.data(), window_.data() + shift, kCompared);
        sum += distance;
        const float ratio = sum > 0 ? distance * float(shift) / sum : 1;
        if (last_ratio < kAperiodicity && ratio >= last_ratio) {
            const double curve = before - 2.0 * last + distance;
            return shift - 1 + (curve > 0 ? std::clamp((before - distance) / (2 * curve), -1.0, 1.0) : 0);
        }
        before = last, last = distance, last_ratio = ratio;
    }
    return 0;
}

int PitchTracker::key_of(double pitch) const {
    if (pitch < kLowestKey || pitch > kHighestKey) return kNoKey;
    const bool holds =
        sounding_ != kNoKey && std::abs(pitch - sounding_) < (hears_voice ? kLeewayOfVoice : kLeeway);
    return holds ? sounding_ : int(std::lround(pitch));
}

void PitchTracker::change_note(int key, double moment) {
    if (sounding_ != kNoKey) heard.push({time_of(moment), {0, kNoteOff, uint8_t(sounding_), 0}});
    bend(0, moment);
    sounding_ = key;
    if (key != kNoKey)
        heard.push({time_of(moment), {0, kNoteOn, uint8_t(key), uint8_t(std::max(level.load(), 1))}});
}

void PitchTracker::bend(double semitones, double moment) {
    const int wanted = int(semitones * kWheelPerSemitone);
    if (wanted == bend_ || (wanted && std::abs(wanted - bend_) < kLeastWheelMove)) return;
    bend_ = wanted;
    const int wheel = kWheelCentre + wanted;
    heard.push({time_of(moment), {0, kPitchWheel, uint8_t(wheel & 0x7F), uint8_t(wheel >> 7)}});
}

}  // namespace wavbox
