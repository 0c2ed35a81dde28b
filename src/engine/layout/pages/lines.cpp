#include "engine/layout/pages/lines.h"

#include <algorithm>
#include <limits>

#include "engine/records/rounding.h"

namespace {

constexpr int32_t kTightest = 7500;      // for a measure to join a line
constexpr int32_t kLooseForCut = 11500;  // from here on a line takes a piece of the next measure
constexpr int32_t kLeastStretch = 1000, kMostStretch = 100000;

// How bad a line looks: a tight one twice as much as a loose one.
int32_t badness(int32_t stretch) {
    return stretch >= kAsSpaced ? stretch - kAsSpaced : 2 * (kAsSpaced - stretch);
}

}  // namespace

const MeasureLock* LineBreaker::lock_at(int16_t measure) const {
    const auto behind = std::ranges::upper_bound(locks_, measure, {}, &MeasureLock::first);
    if (behind == locks_.begin()) return nullptr;
    const MeasureLock& lock = *(behind - 1);
    return measure < lock.end ? &lock : nullptr;
}

bool LineBreaker::begins_system(int16_t measure) const {
    if (measure > last() || measures_[size_t(measure)].flags & kBeginsSystem) return true;
    const MeasureLock* lock = lock_at(measure);
    const MeasureLock* before = lock_at(int16_t(measure - 1));
    return lock != before;
}

LineBreaker::Unit LineBreaker::unit(int16_t measure, OVPU from, bool begins_line) const {
    const MEASMETRICS& metrics = measures_[size_t(measure)];
    Unit unit{metrics.width, metrics.minWidth, begins_line ? metrics.leadFirst : metrics.lead,
              int16_t(std::clamp<int>(metrics.next, measure + 1, last() + 1))};
    if (from != 0) {
        unit.lead = metrics.leadContinued;
        const OVPU whole = std::max(unit.width, OVPU(1));
        unit.width = std::max(whole - from + splits_(measure).front, OVPU(1));
        unit.minWidth = scaled(unit.minWidth, unit.width.value, whole.value);
    }
    return unit;
}

void LineBreaker::add(Sum& sum, const Unit& unit) {
    const int32_t width = std::max(unit.width.value, 1);
    sum.width += width;
    sum.fixed += unit.lead.value;
    sum.least = std::max(sum.least, scaled(unit.minWidth.value, kAsSpaced, width));
}

OVPU LineBreaker::tail_before(int16_t next) const {
    return measures_[size_t(std::min<int>(next, last() + 1))].tail;
}

int32_t LineBreaker::stretch(const Sum& sum, OVPU room) {
    return scaled(saturated<int32_t>(room.value - sum.fixed), kAsSpaced, std::max<int64_t>(sum.width, 1));
}

LineBreaker::Sum LineBreaker::sum_of(const MusicLine& line) const {
    Sum sum;
    for (int16_t m = line.first; m < line.end;) {
        const Unit next = unit(m, m == line.first ? line.from : OVPU(0), m == line.first);
        add(sum, next);
        m = next.next;
    }
    if (line.upTo != 0) {
        const bool alone = line.first == line.end;
        Unit piece = unit(line.end, 0, alone);
        const OVPU whole = std::max(piece.width, OVPU(1));
        piece.width = line.upTo;
        if (alone && line.from != 0) {
            piece.width += splits_(line.end).front - line.from;
            piece.lead = measures_[size_t(line.end)].leadContinued;
        }
        piece.minWidth = scaled(piece.minWidth, piece.width.value, whole.value);
        add(sum, piece);
    }
    return sum;
}

OVPU LineBreaker::cut(int16_t measure, OVPU from, bool begins_line, const Sum& before, OVPU room) const {
    if (!(measures_[size_t(measure)].flags & kCanBeSplit)) return 0;
    const SplitPlaces split = splits_(measure);
    const Unit whole = unit(measure, 0, begins_line);
    OVPU longest;
    for (const OVPU place : split.places) {
        if (place <= from || place >= whole.width) continue;
        const OVPU width = from == 0 ? place : place - from + split.front;
        if (before.fixed + whole.lead.value + before.width + width.value <= room.value) longest = place;
    }
    return longest;
}

void LineBreaker::justify(MusicLine& line) const {
    const Sum sum = sum_of(line);
    // A line that ends within a measure has no tail.
    const OVPU tail = line.upTo != 0 ? OVPU(0) : tail_before(line.end);
    line.stretch = std::clamp(stretch(sum, line.room - tail), kLeastStretch, kMostStretch);
    line.endsSection = line.upTo == 0 && (line.locked || begins_system(line.end));
}

MusicLine LineBreaker::fill(int16_t first, OVPU from, OVPU room) const {
    MusicLine line;
    line.first = line.end = first;
    line.from = from, line.room = room;
    if (const MeasureLock* lock = lock_at(first)) {
        line.end = std::min(lock->end, int16_t(last() + 1));
        line.locked = true;
        justify(line);
        return line;
    }

    Sum sum;
    while (line.end <= last() && (line.end == first || !begins_system(line.end))) {
        const bool begins_line = line.end == first;
        const OVPU here = begins_line ? from : OVPU(0);
        const Unit next = unit(line.end, here, begins_line);
        Sum more = sum;
        add(more, next);
        const int32_t loose = stretch(sum, room - tail_before(line.end));
        const int32_t tight = stretch(more, room - tail_before(next.next));
        if (tight < kAsSpaced) {
            const bool joins =
                !begins_line && tight >= std::max(kTightest, more.least) && badness(tight) <= badness(loose);
            if (!joins && (begins_line || loose > kLooseForCut))
                line.upTo = cut(line.end, here, begins_line, sum, room);
            if (line.upTo != 0 || (!joins && !begins_line)) break;
        }
        sum = more;
        line.end = next.next;
        if (tight < kAsSpaced) break;
    }
    justify(line);
    return line;
}

bool LineBreaker::fits(const MusicLine& line, int32_t stretch) const {
    return stretch > 0 && stretch <= this->stretch(sum_of(line), line.room - tail_before(line.end));
}

int LineBreaker::balance(std::span<MusicLine> section) const {
    if (section.size() < 2 || section.back().stretch <= kTooLoose) return 0;
    constexpr int32_t kImpossible = std::numeric_limits<int32_t>::max();

    int32_t best = std::max(badness(section.back().stretch), badness(section[section.size() - 2].stretch));
    std::vector<int16_t> best_starts;
    for (int count = 2; count <= kMostBalanced && count <= int(section.size()); ++count) {
        const std::span<MusicLine> lines = section.last(size_t(count));
        if (std::ranges::any_of(lines, [](const MusicLine& l) { return l.is_cut() || l.locked; })) break;

        std::vector<int16_t> starts;  // of all measures that can begin a line, and the end
        for (int16_t m = lines.front().first; m < lines.back().end; m = unit(m, 0, false).next)
            starts.push_back(m);
        starts.push_back(lines.back().end);
        const int units = int(starts.size()) - 1;

        // worst[line][first unit]: of this line and those after it, when they break as well as they can.
        const auto cost = [&](int line, int from, auto visit) {
            Sum sum;
            for (int to = from; to < units; ++to) {
                add(sum, unit(starts[size_t(to)], 0, to == from));
                const OVPU tail = tail_before(starts[size_t(to + 1)]);
                const int32_t s = stretch(sum, lines[size_t(line)].room - tail);
                const bool possible = s >= std::max(kTightest, sum.least);
                if (possible || to == from) visit(to + 1, badness(std::max(s, 0)));
                if (s < kTightest) break;
            }
        };
        std::vector<std::vector<int32_t>> worst(size_t(count + 1),
                                                std::vector<int32_t>(size_t(units + 1), kImpossible));
        worst[size_t(count)][size_t(units)] = 0;
        for (int line = count - 1; line >= 0; --line)
            for (int from = 0; from < units; ++from)
                cost(line, from, [&](int to, int32_t bad) {
                    int32_t& known = worst[size_t(line)][size_t(from)];
                    known = std::min(known, std::max(bad, worst[size_t(line + 1)][size_t(to)]));
                });
        const int32_t result = worst[0][0];
        if (result >= best) continue;
        best = result;

        // Of equal breaks the one with the fuller first lines.
        best_starts.clear();
        for (int line = 0, from = 0; line < count; ++line) {
            best_starts.push_back(starts[size_t(from)]);
            int fullest = from;
            cost(line, from, [&](int to, int32_t bad) {
                if (std::max(bad, worst[size_t(line + 1)][size_t(to)]) <= result) fullest = to;
            });
            from = fullest;
        }
    }

    const std::span<MusicLine> lines = section.last(best_starts.size());
    for (size_t i = 0; i < lines.size(); ++i) {
        lines[i].first = best_starts[i];
        if (i) lines[i - 1].end = best_starts[i];
    }
    for (MusicLine& line : lines) justify(line);
    return int(lines.size());
}

void LineBreaker::relax(std::span<MusicLine> section) const {
    MusicLine& line = section.back();
    const bool ends_movement =
        line.end > last() || (!line.locked && measures_[size_t(line.end)].flags & kBeginsMovement);
    if (line.stretch <= kTooLoose || !ends_movement) return;
    const int32_t before = section.size() > 1 ? section[section.size() - 2].stretch : kAsSpaced;
    line.stretch = std::clamp(before, kAsSpaced, line.stretch);
}
