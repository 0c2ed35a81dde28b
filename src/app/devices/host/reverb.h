#pragma once

#include <algorithm>
#include <array>
#include <span>
#include <vector>

// The room that all instruments play in: eight echoes that feed each other, with softer and darker ones after
// each round.
class Reverb {
public:
    // Adds the room's answer to stereo sound. Off, it rings out.
    void apply(std::span<float> left, std::span<float> right, bool on) {
        for (size_t frame = 0; frame < left.size(); ++frame) {
            const float in[2] = {on ? left[frame] : 0, on ? right[frame] : 0};
            std::array<float, kEchoes> heard;
            float sum = 0;
            for (size_t i = 0; i < kEchoes; ++i) sum += heard[i] = echoes_[i].hear();
            for (size_t i = 0; i < kEchoes; ++i)
                echoes_[i].speak(in[i % 2] + kReturn * (heard[i] - sum * 2 / kEchoes));
            for (size_t i = 0; i < kEchoes; i += 2)
                left[frame] += kLevel * heard[i], right[frame] += kLevel * heard[i + 1];
        }
    }

private:
    static constexpr size_t kEchoes = 8;
    // At 44100 Hz. They have no common divisors, so that no echo falls on another.
    static constexpr int kDistances[kEchoes] = {1259, 1381, 1499, 1613, 1753, 1871, 1999, 2131};
    static constexpr float kReturn = 0.82f, kDarkness = 0.3f, kLevel = 0.09f;

    struct Echo {
        std::vector<float> line;
        size_t place = 0;
        float dark = 0;

        float hear() { return dark += (1 - kDarkness) * (line[place] - dark); }
        void speak(float sample) {
            line[place] = sample;
            place = (place + 1) % line.size();
        }
    };
    std::array<Echo, kEchoes> echoes_ = [] {
        std::array<Echo, kEchoes> made;
        for (size_t i = 0; i < kEchoes; ++i) made[i].line.resize(kDistances[i]);
        return made;
    }();
};
