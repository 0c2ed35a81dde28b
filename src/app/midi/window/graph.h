#pragma once

#include <cstdint>
#include <set>
#include <utility>

#include "platform/geometry.h"

class MusicStrip;
namespace platform {
class Canvas;
}

// What the graph of the MIDI window shows, beside the tool's view.
struct MidiGraph {
    static constexpr int kRows = 128;  // dots: one for each value, two for each key
    static constexpr int kLowestKeyTop = 63, kHighestKeyTop = 127;
    static constexpr int kLowestTempoTop = 147, kHighestTempoTop = 500;

    std::set<std::pair<int32_t, int16_t>> chosen;  // notes, by entry and id

    // Below a strip, in a pane that ends at `bottom`.
    void Paint(platform::Canvas& canvas, const MusicStrip& strip, double bottom) const;
    // Left of it: what the heights mean.
    void PaintScale(platform::Canvas& canvas, const platform::Rect& pane) const;
};

// Measures with their numbers and beats.
void PaintTimeAxis(platform::Canvas& canvas, const MusicStrip& strip);
