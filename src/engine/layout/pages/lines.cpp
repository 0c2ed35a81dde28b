#include "engine/layout/pages/lines.h"

#include <algorithm>
#include <limits>

#include "engine/records/rounding.h"

namespace {

constexpr int32_t kTightest = 7500;      // for a measure to join a line
constexpr int32_t kLooseForCut = 11500;  // from here on a line takes a piece of the next measure
constexpr int32_t kTooLoose = 15000;
constexpr int32_t kLeastStretch = 1000, kMostStretch = 100000;

// What lines may become to help one that is looser than this. In percent of the width without collisions,
// which leaves a third of a space between things, `narrowest` says how much of that may go.
struct Help {
    int32_t looser;
    int32_t tightest;  // stretch
    int32_t narrowest;
};
constexpr Help kHelp[] = {{kTooLoose, 9500, 100},
                          {12500, 9000, 100},
                          {kTooLoose, kTightest, 100},
                          {kTooLoose, kTightest, 97},
                          {20000, kTightest, 93}};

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

int32_t LineBreaker::badness_of(const MusicLine& line) const {
    const bool is_one = unit(line.first, line.from, true).next >= line.end;
    return is_one && line.stretch < kAsSpaced ? 0 : badness(line.stretch);
}

std::vector<MusicLine> LineBreaker::share(std::span<const MusicLine> lines, int32_t tightest,
                                          int32_t narrowest) const {
    std::vector<int16_t> starts;  // of all measures that can begin a line, and the end
    for (int16_t m = lines.front().first; m < lines.back().end; m = unit(m, 0, false).next)
        starts.push_back(m);
    starts.push_back(lines.back().end);
    const size_t end = starts.size() - 1;

    // Lines that begin with a measure; each has the room that its place has now.
    const auto each_line = [&](size_t from, auto visit) {
        MusicLine line;
        line.first = starts[from];
        line.room = from == 0 ? lines.front().room : lines.back().room;
        Sum sum;
        for (size_t to = from; to < end; ++to) {
            add(sum, unit(starts[to], 0, to == from));
            line.end = starts[to + 1];
            line.stretch = std::max(stretch(sum, line.room - tail_before(line.end)), 0);
            if (to == from || line.stretch >= std::max(tightest, scaled(sum.least, narrowest, 100)))
                visit(to + 1, line);
            if (line.stretch < kTightest) break;
        }
    };
    // Of the lines from a measure on, when they break as well as they can.
    std::vector<int32_t> worst(end + 1, std::numeric_limits<int32_t>::max());
    worst[end] = 0;
    for (size_t from = end; from-- > 0;)
        each_line(from, [&](size_t to, const MusicLine& line) {
            worst[from] = std::min(worst[from], std::max(badness_of(line), worst[to]));
        });

    // Of equal breaks the one with the fuller first lines.
    std::vector<MusicLine> shared;
    for (size_t from = 0; from < end;) {
        MusicLine fullest;
        size_t next = end;
        each_line(from, [&](size_t to, const MusicLine& line) {
            if (std::max(badness_of(line), worst[to]) <= worst[0]) fullest = line, next = to;
        });
        shared.push_back(fullest);
        from = next;
    }
    for (MusicLine& line : shared) justify(line);
    return shared;
}

void LineBreaker::balance(std::vector<MusicLine>& lines) const {
    if (lines.size() < 2 || lines.back().stretch <= kTooLoose) return;
    const auto worst_of = [&](std::span<const MusicLine> some) {
        int32_t worst = 0;
        for (const MusicLine& line : some) worst = std::max(worst, badness_of(line));
        return worst;
    };
    int32_t best = worst_of(std::span(lines).last(2));
    size_t replaced = 0;
    std::vector<MusicLine> better;
    for (const auto& [looser, tightest, narrowest] : kHelp) {
        // The last line of a piece needn't be full at any price.
        const bool is_dear = looser > kTooLoose && may_be_short(lines.back());
        if (best <= badness(looser) || is_dear) break;
        for (size_t count = 2; count <= lines.size(); ++count) {
            const std::span<const MusicLine> last = std::span(lines).last(count);
            if (std::ranges::any_of(last, [](const MusicLine& l) { return l.is_cut() || l.locked; })) break;
            std::vector<MusicLine> shared = share(last, tightest, narrowest);
            if (const int32_t worst = worst_of(shared); worst < best)
                best = worst, better = std::move(shared), replaced = count;
        }
    }
    lines.resize(lines.size() - replaced);
    lines.insert(lines.end(), better.begin(), better.end());
}

bool LineBreaker::may_be_short(const MusicLine& line) const {
    return line.endsSection &&
           (line.end > last() || (!line.locked && measures_[size_t(line.end)].flags & kBeginsMovement));
}

void LineBreaker::relax(MusicLine& line, int32_t before) const {
    if (line.stretch > kTooLoose && may_be_short(line))
        line.stretch = std::clamp(before, kAsSpaced, line.stretch);
}

MusicLine LinesAhead::next(int16_t first, OVPU from, OVPU room, OVPU later) {
    constexpr size_t kMostAhead = 4;
    if (!lines_.empty() && lines_.front().room != room) lines_.clear();
    while (lines_.size() < kMostAhead && (lines_.empty() || !lines_.back().endsSection)) {
        lines_.push_back(lines_.empty() ? breaker_.fill(first, from, room)
                                        : breaker_.fill(lines_.back().end, lines_.back().upTo, later));
        breaker_.balance(lines_);
    }
    MusicLine line = lines_.front();
    lines_.erase(lines_.begin());
    breaker_.relax(line, before_);
    before_ = line.endsSection ? kAsSpaced : line.stretch;
    return line;
}
