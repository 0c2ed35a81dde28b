#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "engine/playback/time/timing.h"
#include "engine/score/time/time_range.h"

struct MeasPointAndPass {
    MEASPOINT point;
    int16_t pass = 1;
    auto operator<=>(const MeasPointAndPass&) const = default;
};

enum TempoMapItemType : int32_t { kMeasureStartItem = 0, kMeasureEndItem = 1, kTempoChangeItem = 2 };

struct TempoMapItem {
    MeasPointAndPass place;
    TempoRatios tempo;  // from here on
    TempoMapItemType type = kMeasureStartItem;
    double time = 0;  // ms from the top of the score
};

// When each measure of a performance begins and ends, and where the tempo changes, in the order of playing.
class TempoMap {
public:
    // These take the moment and the tempo that the run has reached. A start ends the measure before it.
    void start_measure(int16_t measure, int16_t pass, const PLAYBACK_STUFF& now);
    void change_tempo(const PLAYBACK_STUFF& now);

    // Nothing for a place that isn't played. An offset behind a measure's end means that end.
    std::optional<RTU> CalcRTU(MeasPointAndPass place) const;
    // The tempo with which the music arrives there.
    std::optional<TempoRatios> tempo_before(MeasPointAndPass place) const;
    // Behind the last measure its tempo goes on.
    std::optional<MeasPointAndPass> place_at(RTU time) const;

private:
    void append(TempoMapItemType type, const PLAYBACK_STUFF& now);
    const TempoMapItem* item_before(MeasPointAndPass place) const;

    std::vector<TempoMapItem> items_;
    std::map<MeasPointAndPass, size_t> starts_;
    ODU measure_start_;  // of the last measure, on the performance's time line
};
