#pragma once

#include <span>
#include <vector>

#include "engine/score/time/time_range.h"

namespace clips {

// Measures that follow one another, as one stretch of time that counts from 0.
class Timeline {
public:
    // What belongs to it of one measure; `end` lies behind that.
    struct Span {
        ODU time;  // at which it begins
        ODU from, end;
        bool opens, closes;  // it reaches that end of the measure
        ODU length() const { return end - from; }
        bool is_whole() const { return opens && closes; }
    };

    Timeline() = default;
    explicit Timeline(int16_t first_measure) : first_(first_measure) {}
    // The measures of a staff, or with 0 of the score, from a point on until they last longer than `length`.
    // Behind the score its last metre goes on.
    static Timeline of_score(int16_t staff, MEASPOINT start, ODU length);
    void add(ODU from, ODU end, bool opens, bool closes);

    int16_t first() const { return first_; }
    const std::vector<Span>& spans() const { return spans_; }
    const Span& span(int measure) const { return spans_[size_t(measure - first_)]; }
    ODU length() const { return spans_.empty() ? ODU(0) : spans_.back().time + spans_.back().length(); }

    // What stands before the first beat of a measure, or behind its last, belongs to that end of it.
    bool holds(MEASPOINT point) const;
    ODU time_of(MEASPOINT point) const;  // within 0 and the length
    MEASPOINT at(ODU time) const;        // behind it: the start of the next measure
    // From one time up to another, which is left out. The end of a measure is kMeasureEnd.
    MEASRANGE range(ODU from, ODU end) const;

private:
    int16_t first_ = 1;
    std::vector<Span> spans_;
};

// Where what lay in one stretch of time comes to lie in another.
struct TimeMapping {
    Timeline from, to;
    ODU lead = 0;  // it begins so much later

    ODU length() const { return lead + from.length(); }
    MEASRANGE covered() const { return to.range(0, length()); }
    // Whether barlines fall on barlines.
    bool keeps_measures() const;
    // What stands outside of a measure's time does so again, where it comes to that end of a measure.
    MEASPOINT operator()(MEASPOINT point) const;
};

// Music can't be cut at every time of a tuplet, and moved by it: no notes would fill the measures. Answers
// the position itself where it can, else the edge of the tuplets that the staves have there.
enum class Outward { kBack, kOn };
ODU WritableEdge(std::span<const int16_t> staves, int16_t measure, ODU position, Outward direction);

// In the score's list of staves.
TMXREGION RegionOfStaff(int16_t staff, const MEASRANGE& range);

}  // namespace clips
