#pragma once

#include <algorithm>
#include <random>
#include <string>

#include "engine/score/measures/measure.h"

// From the start of the score.
inline int time_of(int measure, ODU position) {
    int time = std::min(position, MSPEC(int16_t(measure)).GetMeasureDuration()).value;
    while (--measure > 0) time += MSPEC(int16_t(measure)).GetMeasureDuration().value;
    return time;
}

// Two staves in changing keys and metres, for support::Score.
class RandomMusic {
public:
    explicit RandomMusic(unsigned seed) : random_(seed) {}
    int upto(int n) { return int(random_() % unsigned(n)); }

    std::string score(bool pickup) {
        std::string text;
        for (int m = 0; m < kMeasures; ++m) {
            beats_[m] = m == 0 || !upto(3) ? 2 + upto(4) : beats_[m - 1];
            text += (m ? " | " : "") + std::to_string(beats_[m]) + "/4 " + (upto(3) ? "D" : "Fm");
        }
        if (pickup) beats_[0] = 1;
        text += "\ntreble: " + line();
        text += "\n  verse 1: a- b- c _ d e- f _ _ g";
        text += "\n  layer 2: " + line();
        return text + "\nbass: " + line(true);
    }

private:
    static constexpr int kMeasures = 5;

    // Each x becomes a pitch.
    std::string line(bool with_clefs = false) {
        const std::pair<int, std::string> kFigures[] = {
            {1, "4x"},      {1, "4r"},       {1, "8x. 8x"},     {1, "g8x 4x[G7]"}, {1, "3:2/8(8x 8x 8x)"},
            {1, "8.x 16x"}, {2, "2g5+b5>"},  {2, "2x {4x 4x}"}, {2, "8x 4x 8x"},   {2, "3:2/4(4x 4r 4x)"},
            {3, "2.x"},     {2, "4a4~ 4~a4"}};
        const char* kPitches[] = {"c4", "d4", "f#4", "bb4", "e5"};
        std::string text;
        for (int m = 0; m < kMeasures; ++m, text += m < kMeasures ? "| " : "") {
            const int kind = upto(6);
            if (kind == 0 && beats_[m] > 1) text += "1r ";
            for (int left = beats_[m]; kind > 1 && left > 0;) {
                const auto& [beats, figure] = kFigures[upto(std::size(kFigures))];
                if (beats > left) continue;
                left -= beats;
                if (with_clefs && !upto(5)) text += upto(2) ? "alto " : "treble ";
                for (const char c : figure + ' ') text += c == 'x' ? kPitches[upto(5)] : std::string(1, c);
            }
        }
        return text;
    }

    std::mt19937 random_;
    int beats_[kMeasures];
};
