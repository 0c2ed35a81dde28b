#include "app/editing/clips/timeline.h"

#include <algorithm>

#include "app/editing/notes/rhythm.h"
#include "engine/records/staff_lists.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"

namespace clips {

Timeline Timeline::of_score(int16_t staff, MEASPOINT start, ODU length) {
    Timeline line(start.measure);
    ODU end;
    for (int16_t measure = start.measure; line.length() <= length && measure <= kMostMeasures; ++measure) {
        if (measure == start.measure || MSPEC::Exist(measure))
            end = TIMESIG(staff, std::min(measure, CountMeasures())).CalcTotalDuration();
        const ODU opening = GetMeasureStart(measure);
        const ODU from = std::min(measure == start.measure ? std::max(start.odu, opening) : opening, end);
        line.add(from, end, from <= opening, true);
    }
    return line;
}

void Timeline::add(ODU from, ODU end, bool opens, bool closes) {
    spans_.push_back({length(), from, std::max(from, end), opens, closes});
}

bool Timeline::holds(MEASPOINT point) const {
    if (point.measure < first_ || point.measure - first_ >= std::ssize(spans_)) return false;
    const Span& there = span(point.measure);
    return (there.opens || point.odu >= there.from) && (there.closes || point.odu < there.end);
}

ODU Timeline::time_of(MEASPOINT point) const {
    if (point.measure < first_) return 0;
    if (point.measure - first_ >= std::ssize(spans_)) return length();
    const Span& there = span(point.measure);
    return there.time + std::clamp(point.odu, there.from, there.end) - there.from;
}

MEASPOINT Timeline::at(ODU time) const {
    if (time >= length()) return {int16_t(first_ + std::ssize(spans_)), 0};
    const auto there = std::ranges::upper_bound(spans_, std::max(time, ODU(0)), {}, &Span::time) - 1;
    return {int16_t(first_ + (there - spans_.begin())), there->from + std::max(time - there->time, ODU(0))};
}

MEASRANGE Timeline::range(ODU from, ODU end) const {
    MEASPOINT last = at(end - 1);
    if (holds(last) && last.odu + 1 == span(last.measure).end) last.odu = kMeasureEnd;
    return {at(from), last};
}

bool TimeMapping::keeps_measures() const {
    const auto &source = from.spans(), &target = to.spans();
    if (source.size() > target.size() || source[0].from != target[0].from + lead) return false;
    for (size_t i = 0; i < source.size(); ++i)
        if (source[i].closes ? source[i].end != target[i].end : source[i].end > target[i].end) return false;
    return true;
}

MEASPOINT TimeMapping::operator()(MEASPOINT point) const {
    const ODU time = lead + from.time_of(point);
    if (!from.holds(point)) return to.at(time);
    const Timeline::Span& source = from.span(point.measure);
    const bool is_behind = point.odu >= source.end;
    MEASPOINT there = to.at(is_behind ? time - 1 : time);
    if (!to.holds(there)) return there;
    const Timeline::Span& target = to.span(there.measure);
    if (is_behind)  // and within a measure still before the next beat
        there.odu += there.odu + 1 == target.end ? point.odu - source.end + 1 : ODU(0);
    else if (point.odu < 0 && target.opens && there.odu == target.from)
        there.odu = point.odu;
    return there;
}

ODU WritableEdge(std::span<const int16_t> staves, int16_t measure, ODU position, Outward direction) {
    constexpr int kSixteenth = 256;
    if (position % kShortestPiece == 0) return position;
    ODU first = position, last = position;
    TGRAF frame;
    for (const int16_t staff : staves)
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            frame.fetch_GHFRAME(staff, measure, layer, true);
            for (const TupletRec& tuplet : frame.tuplets) {
                const ODU start = frame.entry(tuplet.first)->elldur, end = start + tuplet.span;
                if (start < position && position < end)
                    first = std::min(first, start), last = std::max(last, end);
            }
        }
    const ODU edge = direction == Outward::kBack ? first : last;
    if (edge % kShortestPiece == 0) return edge;
    const ODU before = edge / kSixteenth * kSixteenth;
    return direction == Outward::kBack ? std::max(before, GetMeasureStart(measure)) : before + kSixteenth;
}

TMXREGION RegionOfStaff(int16_t staff, const MEASRANGE& range) {
    return MakeRegion(kScoreStaves, staff, range.start.measure, range.start.odu, staff, range.end.measure,
                      range.end.odu);
}

}  // namespace clips
