#include "engine/transcription/floating_grid.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <map>
#include <optional>
#include <span>
#include <utility>

#include "engine/score/entries/durations.h"
#include "engine/score/time/time_signature.h"
#include "engine/transcription/performed_notes.h"
#include "engine/transcription/settings.h"

namespace {

constexpr int kMostDivisions = 32;
constexpr ODU kLongestClosedGap = kQuarterNote - 1;

template <class Record>
const Record& last_not_behind(const std::vector<Record>& records, ODU time, ODU Record::*field) {
    const auto behind = std::ranges::upper_bound(records, time, {}, field);
    return behind == records.begin() ? *behind : behind[-1];
}

// Beats that stop short of the measure's end go on as the last one.
void complete_beats(ODU measure_end) {
    const auto empty =
        std::ranges::find_if(FQ_Beats, [](const FQ_BEATS& beat) { return beat.duration <= 0; });
    if (FQ_Beats.back().start < measure_end && empty < FQ_Beats.end() - 1) {
        FQ_Beats.erase(std::max(empty, FQ_Beats.begin() + 1), FQ_Beats.end());
        FQ_Beats.back().duration = measure_end - FQ_Beats.back().start;
        FQ_Beats.push_back({measure_end, ODU::max()});
    }
    while (FQ_Beats.back().start < measure_end) {
        FQ_Beats.back().duration = FQ_Beats.end()[-2].duration;
        FQ_Beats.push_back({FQ_Beats.back().end(), ODU::max()});
    }
}

ODU snapped_to_beat(ODU time, ODU reach) {
    const auto beat = std::ranges::upper_bound(FQ_Beats, time - reach, {}, &FQ_BEATS::start);
    return beat != FQ_Beats.end() && time >= beat->start - reach ? beat->start : time;
}

// The start of the first note behind this one that starts at a time or later.
std::optional<ODU> next_start(const ScrbList& notes, size_t index, ODU time) {
    const auto later = std::span(notes).subspan(index + 1);
    const auto found = std::ranges::lower_bound(later, time, {}, &SCRBRECORD::start);
    return found == later.end() ? std::nullopt : std::optional(found->start);
}

bool NextIsRest(const ScrbList& notes, size_t index, ODU measure_end) {
    const ODU end = notes[index].end, resolution(StandardQuantResolution);
    return next_start(notes, index, end - resolution / 2).value_or(measure_end) - end >= resolution;
}

// Chooses the parts of each beat by the times at which notes and rests start in it.
class BeatDivider {
public:
    BeatDivider(const ScrbList& notes, ODU measure_end) {
        for (size_t i = 0; i < notes.size(); ++i) {
            onsets_.push_back(notes[i].start);
            strikes_.push_back(notes[i].start);
            if (FQ_Mode != kGridOfOnsets && NextIsRest(notes, i, measure_end))
                onsets_.push_back(notes[i].end);
        }
        std::ranges::sort(onsets_);
        std::ranges::sort(strikes_);
    }

    void divide() {
        FQ_Chop.clear();
        auto from = onsets_.begin();
        for (size_t i = 0; i + 1 < FQ_Beats.size(); ++i) {
            halve_long_beat(i);
            FQ_BEATS& beat = FQ_Beats[i];
            const ODU next = FQ_Beats[i + 1].start;
            const auto to = std::lower_bound(from, onsets_.end(), next);
            const size_t first_point = FQ_Chop.size();
            if (FQ_Mode == kGridOfOnsets)
                add_clusters(beat, next, {from, to});
            else
                add_parts(beat, next, {from, to});
            beat.divisions = saturated<int16_t>(int64_t(FQ_Chop.size() - first_point));
            choose_unit(beat);
            from = to;
        }
        add_point(FQ_Beats.back().start, 0);
    }

private:
    using Onsets = std::span<const ODU>;
    static Onsets times_of(const std::vector<ODU>& times, ODU start, ODU end) {
        const auto from = std::ranges::lower_bound(times, start);
        return {from, std::lower_bound(from, times.end(), end)};
    }

    // Half notes are read as quarters unless they are divided as a whole: by halving, or into a triplet.
    void halve_long_beat(size_t i) const {
        const FQ_BEATS beat = FQ_Beats[i];
        if (FQ_Mode != kFloatingGridWithTuplets || beat.duration != kQuarterNote * 2) return;
        const Onsets onsets = times_of(onsets_, beat.start, beat.end());
        for (const int parts : {1, 2, 3, 4})
            if (fits(beat, parts, onsets)) return;
        FQ_Beats[i].duration = beat.duration / 2;
        FQ_Beats.insert(FQ_Beats.begin() + ptrdiff_t(i) + 1,
                        {beat.start + beat.duration / 2, beat.duration / 2});
    }

    static void add_point(ODU point, int index) {
        const ODU boundary = FQ_Chop.empty() ? ODU(0) : (point + FQ_Chop.back().point) / 2;
        FQ_Chop.push_back({boundary, point, int16_t(index)});
    }

    int most_parts(const FQ_BEATS& beat) const {
        return std::clamp((beat.duration + resolution_ - 1) / resolution_, 1, kMostDivisions);
    }

    bool fits(const FQ_BEATS& beat, int parts, Onsets onsets) const {
        return std::ranges::all_of(onsets, [&](ODU time) {
            for (int k = 0; k < parts; ++k) {
                const ODU opens = beat.start + beat.duration / parts * k - tolerance_ / 2;
                if (time >= opens && time < opens + tolerance_) return true;
            }
            return false;
        });
    }

    // Whether a program can have meant these parts.
    static bool are_exact(Onsets strikes, const FQ_BEATS& beat, int parts) {
        return std::ranges::all_of(strikes, [&](ODU time) {
            const ODU behind = (time - beat.start) * parts % beat.duration;
            return std::min(behind, beat.duration - behind) <= kInexact * parts;
        });
    }

    static int finer(int parts, const FQ_BEATS& beat) {
        if (FQ_Mode == kFloatingGridWithTuplets) return parts + 1;
        return parts == 1 ? std::max(beat_cldiv(beat.duration), 2) : parts * 2;
    }

    // 0: none fit.
    int fewest_parts(const FQ_BEATS& beat, Onsets onsets, Onsets exact, int most) const {
        int parts = 1;
        while (parts <= most && !(are_exact(exact, beat, parts) && fits(beat, parts, onsets)))
            parts = finer(parts, beat);
        return parts <= most ? parts : 0;
    }

    void add_parts(const FQ_BEATS& beat, ODU next, Onsets onsets) const {
        int parts = NotesAreExact
                        ? fewest_parts(beat, onsets, times_of(strikes_, beat.start, next), kMostDivisions)
                        : 0;
        if (!parts) parts = fewest_parts(beat, onsets, {}, most_parts(beat));
        if (parts > 0)
            for (int k = 0; k < parts; ++k) add_point(beat.start + beat.duration * k / parts, k);
        else
            for (int k = 0; beat.start + resolution_ * k < next; ++k)
                add_point(beat.start + resolution_ * k, k);
    }

    // The boundaries lie between the chords as they were played, the points at equal distances.
    void add_clusters(const FQ_BEATS& beat, ODU next, Onsets onsets) const {
        add_point(beat.start, 0);
        ODU reach = beat.start + tolerance_;
        int parts = 1;
        for (const ODU time : onsets) {
            if (time <= reach || parts == most_parts(FQ_Beats[0])) continue;
            reach = time + tolerance_;
            add_point(reach > next ? (time + next) / 2 : reach - tolerance_ / 2, parts++);
        }
        for (FQ_CHOP& point : std::span(FQ_Chop).last(size_t(parts)))
            point.point = beat.start + beat.duration / parts * point.index;
    }

    static void choose_unit(FQ_BEATS& beat) {
        int32_t normal = beat.divisions <= 1 ? 1 : beat_cldiv(beat.duration);
        if (normal == 2)
            normal = int32_t(std::bit_floor(uint32_t(beat.divisions)));
        else
            while (normal > 0 && normal < beat.divisions) normal *= 2;
        beat.normal = normal > 0 && beat.duration >= normal ? saturated<int16_t>(normal) : beat.divisions;
        beat.unit = beat.duration / beat.normal;
    }

    const ODU resolution_{std::max<int16_t>(StandardQuantResolution, 1)}, tolerance_{FQ_TEMPER};
    std::vector<ODU> onsets_, strikes_;
};

// Of two strokes of a key that belong to one point the later one would be lost. It takes the next point, or
// the earlier one that before, if that is free and less than a step away. Notes that stood in a score were no
// strokes.
void keep_strokes(ScrbList& notes) {
    const ODU step(StandardQuantResolution);
    std::map<int16_t, SCRBRECORD*> last;  // by key
    for (SCRBRECORD& note : notes) {
        if (note.is_beat() || note.sourceNoteId) continue;
        SCRBRECORD* const before = std::exchange(last[note.key], &note);
        if (!before || before->start != note.start || note.performedStart - before->performedStart < step / 2)
            continue;
        const auto takes = [&](SCRBRECORD& stroke, ODU point) {
            if (std::abs((point - stroke.performedStart).value) >= step.value ||
                std::ranges::any_of(notes, [&](const SCRBRECORD& other) {
                    return other.key == note.key && other.start == point;
                }))
                return false;
            stroke.start = point, stroke.end = std::max(stroke.end, point);
            return true;
        };
        const FQ_CHOP* const point = &grid_point_at(note.start);
        if (!(point + 1 < &FQ_Chop.back() && takes(note, point[1].point)) && point > &FQ_Chop.front())
            takes(*before, point[-1].point);
    }
    // By their starts alone: of two strokes that stay at one point the first is kept.
    std::ranges::stable_sort(notes, {}, &SCRBRECORD::start);
}

// Notes last until the next one or to the end of their beat, where that is less than a quarter away.
void close_gaps(ScrbList& notes, ODU measure_end) {
    const auto end_of_beat = [&](ODU time) { return std::min(find_fqb(time).end(), measure_end); };
    for (size_t i = 0; i < notes.size(); ++i) {
        SCRBRECORD& note = notes[i];
        const bool is_last = i + 1 == notes.size();
        const std::optional<ODU> next = next_start(notes, i, note.end);
        if (note.is_beat() || (!is_last && note.length() == 0)) continue;
        const ODU reach =
            is_last ? end_of_beat(note.end) : std::min(end_of_beat(note.end - 1), next.value_or(measure_end));
        if (reach > note.end && reach - note.end <= kLongestClosedGap) note.end = reach;
    }
}

ODU piece_in_tuplet(const FQ_BEATS& beat, ODU start, ODU end, bool dots) {
    const FQ_CHOP& first = grid_point_at(start);
    const int parts = (end < beat.end() ? grid_point_at(end).index : beat.divisions) - first.index;
    ODU written = beat.unit * parts;
    if (!legaldur(written, nullptr, dots)) legaldur(beat.unit * parts, &written, dots);
    const int taken = std::min<int>(std::max(written / beat.unit, 1), int(&FQ_Chop.back() - &first));
    return std::min((&first)[taken].point, end) - start;
}

}  // namespace

void SetMeasureBeats(int16_t measure, const TIMESIG& metre) {
    FQ_Beat_Meas = measure;
    FQ_Chop.clear();
    FQ_Beats.clear();
    for (int16_t beat = 0, count = metre.CountBeats(); beat < count; ++beat)
        FQ_Beats.push_back({metre.GetBeatStart(beat), metre.GetBeatDuration(beat)});
    FQ_Beats.push_back({metre.CalcTotalDuration(), ODU::max()});
}

bool FloatingGridInUse() { return FQ_Mode != kFixedGrid && FQ_Beats.size() > 1 && !FQ_Chop.empty(); }

const FQ_BEATS& find_fqb(ODU time) { return last_not_behind(FQ_Beats, time, &FQ_BEATS::start); }
const FQ_CHOP& find_fqc(ODU time) { return last_not_behind(FQ_Chop, time, &FQ_CHOP::boundary); }
const FQ_CHOP& grid_point_at(ODU time) { return last_not_behind(FQ_Chop, time, &FQ_CHOP::point); }

int32_t beat_cldiv(ODU duration) {
    int32_t parts = 0;
    for (int32_t by = 1; by <= kWholeNote && duration.value % by == 0 && duration.value / by >= 2; by *= 2)
        parts = duration.value / by;
    return parts;
}

void ScrbList::fq_quantize(ODU measure_end) {
    if (FQ_Beats.size() < 2) return;
    complete_beats(measure_end);
    const ODU reach(FQ_TEMPER / 2);
    for (SCRBRECORD& note : *this) {
        note.start = snapped_to_beat(note.start, NotesAreExact ? kInexact : reach);
        note.end = snapped_to_beat(note.end, reach);
    }
    BeatDivider(*this, measure_end).divide();
    for (SCRBRECORD& note : *this)
        for (ODU* time : {&note.start, &note.end}) *time = find_fqc(*time).point;
    if (GraceNoteMode == kLengthenShortNotes) keep_strokes(*this);
    if (FQ_MINIMIZE_RESTS) close_gaps(*this, measure_end);
}

ODU ChopCheckOnGrid(ODU start, ODU end, const TIMESIG& metre, bool dots, TranscribeEventType event) {
    if (end <= start) return 0;
    if (!FloatingGridInUse()) return ChopCheck(start, end, metre, dots, event);
    const auto is_in_tuplet = [](ODU time) {
        return find_fqb(time).is_tuplet() && time != find_fqb(time).start;
    };
    const FQ_BEATS& beat = find_fqb(start);
    if (is_in_tuplet(start) || (beat.is_tuplet() && end < beat.end()))
        return piece_in_tuplet(beat, start, end, dots);
    if (is_in_tuplet(end)) end = find_fqb(end).start;
    const ODU piece = ChopCheck(start, end, metre, dots, event);
    return is_in_tuplet(start + piece) ? beat.end() - start : piece;
}
