#include "engine/layout/spacing/columns.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

#include "engine/layout/spacing/allotments.h"
#include "engine/layout/spacing/cell_pieces.h"
#include "engine/records/layout_options.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/time/time_signature.h"

namespace layout {
namespace {

constexpr int32_t kHeadWidth = 28;
constexpr double kTightest =
    0.7;  // of its natural length keeps every gap, so that squeezed music has its rhythm
constexpr double kHalfTie = 0.6;    // up to a barline, of the least distance between tied notes
constexpr int kHeightApart = 8;     // between pieces that pass above each other
constexpr double kForStems = 5;     // more room from an up stem to a down stem, and less the other way round
constexpr size_t kColumnsBack = 4;  // with pieces of a track; earlier ones can't reach the next piece

int32_t rounded_up(double v) { return saturated<int32_t>(std::ceil(v - 1e-9)); }

class Spacer {
public:
    Spacer(const std::vector<CellPieces>& cells, const MeasureRoom& room, const LAYOUT_OPTIONS& options)
        : cells_(cells), room_(room), options_(options) {}

    Columns space() {
        find_times();
        find_natural_lengths();
        for (const CellPieces& cell : cells_) find_distances(cell);
        find_widest_gaps();
        find_least_places();

        Columns result;
        result.lead = lead_, result.duration = room_.duration;
        for (size_t i = 0; i < gaps(); ++i)
            result.columns.push_back({times_[i], natural_[i], least_[i + 1] - least_[i]});
        return result;
    }

private:
    // Columns are named by their index; the last one is the barline.
    struct Distance {
        size_t from, to;
        int32_t room;
    };
    struct Placed {
        size_t column;
        const Piece* piece;
    };

    size_t gaps() const { return natural_.size(); }

    // Rounding sets notes of tuplets 1 ODU apart that belong together.
    void find_times() {
        times_.push_back(room_.start);
        const auto add = [&](ODU time) {
            if (time > room_.start && time < room_.duration) times_.push_back(time);
        };
        for (const CellPieces& cell : cells_) {
            for (const Sounding& entry : cell.entries) add(entry.start);
            for (const ODU time : cell.clefs) add(time);
        }
        std::ranges::sort(times_);
        size_t kept = 1;
        for (const ODU time : times_)
            if (time - times_[kept - 1] > 1) times_[kept++] = time;
        times_.resize(kept);
        natural_.resize(kept);
    }

    size_t column_at(ODU time) const {
        if (time >= room_.duration) return times_.size();
        const auto after = std::upper_bound(times_.begin(), times_.end(), time);
        return after == times_.begin() ? 0 : size_t(after - times_.begin()) - 1;
    }

    // Short notes need room for their heads, and so longer ones a little more too.
    double room_for(ODU duration) const {
        const double allotted = GetAllotment(options_, duration).value;
        if (options_.useAllotments) return allotted;
        const double head = kHeadWidth + options_.minDistance, reference = options_.referenceWidth;
        return std::hypot(allotted, head) * reference / std::hypot(reference, head);
    }

    // The eye takes the distance of stems for that of notes. For each gap, the mean of what the staves with
    // stems on both sides of it ask for.
    std::vector<double> room_for_stems() const {
        std::vector<double> room(gaps());
        std::vector<int> staves(gaps()), ups, stems;
        for (const CellPieces& cell : cells_) {
            ups.assign(gaps() + 1, 0), stems.assign(gaps() + 1, 0);
            for (const Piece& piece : cell.pieces)
                if (piece.stem) ups[column_at(piece.time)] += piece.stem, ++stems[column_at(piece.time)];
            for (size_t i = 0; i + 1 < gaps(); ++i) {
                if (!stems[i] || !stems[i + 1]) continue;
                ++staves[i];
                if (stems[i] == 1 && stems[i + 1] == 1) room[i] += kForStems * (ups[i] - ups[i + 1]) / 2;
            }
        }
        for (size_t i = 0; i < gaps(); ++i) room[i] /= std::max(staves[i], 1);
        return room;
    }

    void find_natural_lengths() {
        const std::vector<double> for_stems = room_for_stems();
        std::vector<ODU> shortest(gaps(), ODU::max());
        for (const CellPieces& cell : cells_)
            for (const Sounding& entry : cell.entries) {
                if (entry.duration <= 0) continue;
                const ODU end = entry.start + entry.duration - 1;
                for (size_t i = column_at(entry.start); i < gaps() && times_[i] < end; ++i)
                    shortest[i] = std::min(shortest[i], entry.duration);
            }
        for (size_t i = 0; i < gaps(); ++i) {
            const ODU length = (i + 1 < gaps() ? times_[i + 1] : room_.duration) - times_[i];
            const ODU note = shortest[i] == ODU::max() ? length : shortest[i];
            natural_[i] = std::max(rounded(room_for(note) * length.value / note.value + for_stems[i]), 1);
            required_.push_back(std::max(options_.minDistance, rounded_up(natural_[i] * kTightest)));
        }
        places_.assign(gaps() + 1, 0);
        for (size_t i = 0; i < gaps(); ++i) places_[i + 1] = places_[i] + required_[i];
    }

    void keep_apart(size_t from, size_t to, int32_t room) {
        if (to == from + 1)
            required_[from] = std::max(required_[from], room);
        else if (room > places_[to] - places_[from])
            spans_.push_back({from, to, room});
    }

    // Between two pieces of one track, the left edge of the second counted from its column.
    int32_t room_between(const Piece& a, const Piece& b) const {
        const bool tied = a.isHead && b.isHead && a.tieStarts && b.tieEnds;
        const int32_t gap = tied ? std::max<int32_t>(options_.minTieDistance, a.gap) : a.gap;
        return a.right + gap - b.left;
    }

    // Any measure may come to end a line, and its ties with it.
    int32_t room_before_barline(const Piece& last) const {
        const int32_t usual = 2 * options_.minDistance;
        return last.isHead && last.tieStarts ? std::max(usual, rounded(options_.minTieDistance * kHalfTie))
                                             : usual;
    }

    void find_distances(const CellPieces& cell) {
        lead_ = std::max(lead_, cell.lead.value);
        std::vector<Placed>& pieces = placed_;
        pieces.clear();
        for (const Piece& piece : cell.pieces) pieces.push_back({column_at(piece.time), &piece});
        std::ranges::stable_sort(pieces, {},
                                 [](const Placed& p) { return std::pair(p.piece->track, p.column); });
        for (size_t first = 0, end = 0; first < pieces.size(); first = end) {
            const int32_t track = pieces[first].piece->track;
            while (end < pieces.size() && pieces[end].piece->track == track) ++end;
            find_distances({&pieces[first], end - first}, track);
        }
    }

    void find_distances(std::span<const Placed> pieces, int32_t track) {
        size_t back = 0;  // the first piece that can still reach this column
        std::vector<size_t>& columns = starts_;
        columns.clear();
        const auto look_back = [&](size_t column, size_t end, auto room) {
            for (size_t i = back; i < end; ++i)
                if (const auto needed = room(*pieces[i].piece)) keep_apart(pieces[i].column, column, needed);
        };
        for (size_t i = 0; i < pieces.size(); ++i) {
            const Piece& piece = *pieces[i].piece;
            const size_t column = pieces[i].column;
            if (columns.empty() || pieces[columns.back()].column != column) columns.push_back(i);
            back = columns[columns.size() > kColumnsBack ? columns.size() - 1 - kColumnsBack : 0];
            look_back(column, columns.back(), [&](const Piece& other) {
                const bool meet = track != kMusicTrack || (other.top + kHeightApart > piece.bottom &&
                                                           piece.top + kHeightApart > other.bottom);
                return meet ? room_between(other, piece) : 0;
            });
            // What stands before the first note reaches into the room before the music.
            if (columns.size() == 1) {
                const int32_t reach = -piece.left - room_.before.value;
                if (column == 0)
                    lead_ = std::max(lead_, reach);
                else if (reach > 0)
                    keep_apart(0, column, reach);
            }
        }
        look_back(gaps(), pieces.size(), [&](const Piece& other) {
            if (column_at(other.time) == gaps()) return 0;
            return track == kMusicTrack ? other.right + room_before_barline(other)
                                        : other.right + other.gap - room_.behind.value;
        });
    }

    // The most that each gap ever needs. One that is too short for a long syllable grows with its neighbours.
    void find_widest_gaps() {
        for (size_t i = 0; i < gaps(); ++i) widest_.push_back(std::max(natural_[i], required_[i]));
        std::ranges::stable_sort(spans_, {}, [](const Distance& d) { return d.to - d.from; });
        for (const Distance& span : spans_) {
            int32_t sum = 0;
            for (size_t i = span.from; i < span.to; ++i) sum += widest_[i];
            if (sum >= span.room) continue;
            const double factor = stretch(span);
            for (size_t i = span.from; i < span.to; ++i)
                widest_[i] = std::max(widest_[i], rounded_up(natural_[i] * factor));
        }
    }

    // The least factor on natural lengths with which the gaps fill the span, when wider ones stay as they
    // are.
    double stretch(const Distance& span) const {
        for (double factor = std::numeric_limits<double>::infinity();;) {
            double kept = 0, grown = 0;
            for (size_t i = span.from; i < span.to; ++i)
                if (widest_[i] > natural_[i] * factor)
                    kept += widest_[i];
                else
                    grown += natural_[i];
            const double next = (span.room - kept) / std::max(grown, 1.);
            if (next >= factor) return factor;
            factor = next;
        }
    }

    // All columns as far left as they can be; then each follows the next one, so that no gap is wider than it
    // ever needs to be.
    void find_least_places() {
        least_.assign(gaps() + 1, lead_);
        const auto go_up = [&] {
            bool moved = false;
            const auto push = [&](size_t to, int32_t place) {
                if (least_[to] >= place) return;
                least_[to] = place;
                moved = true;
            };
            size_t next = 0;
            for (size_t i = 0; i < gaps(); ++i) {
                push(i + 1, least_[i] + required_[i]);
                for (; next < spans_.size() && spans_[next].to == i + 1; ++next)
                    push(i + 1, least_[spans_[next].from] + spans_[next].room);
            }
            return moved;
        };
        std::ranges::stable_sort(spans_, {}, &Distance::to);
        for (size_t round = 0; go_up() && round <= gaps(); ++round)
            for (size_t i = gaps(); i-- > 1;) least_[i] = std::max(least_[i], least_[i + 1] - widest_[i]);
    }

    const std::vector<CellPieces>& cells_;
    const MeasureRoom room_;
    const LAYOUT_OPTIONS& options_;
    std::vector<ODU> times_;
    std::vector<int32_t> natural_;
    std::vector<int32_t> required_;  // whatever stands before and behind
    std::vector<int32_t> places_;    // of the columns with the rhythm alone
    std::vector<int32_t> widest_;
    std::vector<Distance> spans_;  // over several gaps
    int32_t lead_ = 0;
    std::vector<int32_t> least_;  // places of columns and barline

    std::vector<Placed> placed_;  // for use while a cell is looked at
    std::vector<size_t> starts_;
};

}  // namespace

Columns SpaceColumns(const std::vector<CellPieces>& cells, const MeasureRoom& room,
                     const LAYOUT_OPTIONS& options) {
    return Spacer(cells, room, options).space();
}

int32_t Columns::ideal_width() const {
    int32_t width = lead;
    for (const Column& column : columns) width += std::max(column.natural, column.least);
    return width;
}

int32_t Columns::least_width() const {
    int32_t width = lead;
    for (const Column& column : columns) width += column.least;
    return width;
}

BEATCHARTCONTROL Columns::chart(std::vector<BEATCHART>& elements) const {
    int32_t total = 0;
    for (const Column& column : columns) total += column.natural;
    int shift = 0;  // lengths count in a scale of their own
    while (total >> shift > std::numeric_limits<int16_t>::max()) ++shift;

    BEATCHARTCONTROL control;
    control.chartDuration = duration.value;
    control.chartWidth = int16_t(total >> shift);
    control.minWidth = saturated<int16_t>(least_width());
    int32_t widest = ideal_width(), start = 0, place = lead;
    elements.clear();
    for (const Column& column : columns) {
        BEATCHART element;
        element.beatPos = column.time.value;
        element.beatStart = int16_t(start >> shift);
        element.beatEnd = int16_t((start + column.natural) >> shift);
        element.beatMinPos = saturated<int16_t>(place);
        elements.push_back(element);
        start += column.natural, place += column.least;
        widest = std::max(widest, lead + rounded_up(double(total) * column.least / column.natural));
    }
    control.maxWidth = saturated<int16_t>(widest);
    return control;
}

Columns Columns::join_beats(const TIMESIG& metre) const {
    Columns beats;
    beats.lead = lead, beats.duration = duration;
    const ODU start = columns.empty() ? ODU() : columns[0].time;
    for (int16_t beat = 0; beat < metre.CountBeats(); ++beat) {
        const ODU from = std::max(metre.GetBeatStart(beat), start);
        const ODU to = std::min(metre.GetBeatStart(beat) + metre.GetBeatDuration(beat), duration);
        if (from >= to) continue;
        double natural = 0, least = 0;
        for (size_t i = 0; i < columns.size(); ++i) {
            const ODU end = i + 1 < columns.size() ? columns[i + 1].time : duration;
            const ODU shared = std::min(end, to) - std::max(columns[i].time, from);
            if (shared <= 0) continue;
            const double length = (end - columns[i].time).value;
            natural += columns[i].natural * shared.value / length;
            least = std::max(least, columns[i].least * (to - from).value / length);
        }
        beats.columns.push_back({from, std::max(rounded(natural), 1), rounded_up(least)});
    }
    return beats;
}

}  // namespace layout
