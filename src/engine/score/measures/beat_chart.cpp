#include "engine/score/measures/beat_chart.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>

#include "engine/records/far_limits.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"

namespace {

// The chart in use.
struct ChartInUse {
    int16_t measure = 0, document = 0, part = 0;
    std::vector<OTHERBLOCK> stored;  // the records that it was made from
    bool has_control = false;
    BEATCHARTCONTROL control;
    std::vector<BEATCHARTSTUFF> beats;
    OVPU width;         // that the places were worked out for; 0 = none yet
    uint32_t edit = 0;  // in which it was changed

    int16_t chart_width() const { return std::max<int16_t>(control.chartWidth, 1); }
    int16_t min_width() const { return std::max<int16_t>(control.minWidth, 1); }
    int16_t max_width() const { return control.maxWidth ? control.maxWidth : chart_width(); }
    bool has_minimums() const { return (control.chartFlags & kChartHasMinimums) != 0; }

    // Of the beat after this one; the last one is followed by the end of the chart.
    int32_t next_start(size_t i) const {
        return i + 1 < beats.size() ? beats[i + 1].beat.beatStart : chart_width();
    }
    int32_t next_minimum(size_t i) const {
        return i + 1 < beats.size() ? beats[i + 1].beat.beatMinPos : min_width();
    }
};
ChartInUse in_use;

void read_records(int16_t measure, std::vector<OTHERBLOCK>& records) {
    records.resize(size_t(CountOtherIncis(kBeatChartTag, uint16_t(measure))));
    LoadOthersBlock(kBeatChartTag, uint16_t(measure), 0, int16_t(records.size()), records.data());
}

// Whether what was loaded is still what is stored.
bool is_current() {
    if (in_use.document != CurrOrvenaDocClass::CurrentOrvenaDocument ||
        in_use.part != CurrOrvenaDocClass::CurrentOrvenaPart ||
        (in_use.edit && in_use.edit != GetCurrentUndoID()))
        return false;
    static std::vector<OTHERBLOCK> now;
    read_records(in_use.measure, now);
    return now.size() == in_use.stored.size() &&
           (now.empty() || !std::memcmp(now.data(), in_use.stored.data(), now.size() * sizeof now[0]));
}

double ratio(double a, double b) { return b == 0 ? 0 : a / b; }

OVPU between(OVPU from, OVPU to, double part) { return from + (to - from) * part; }

// Wide measures stretch the chart; what stands before the first beat keeps its width.
void stretch(double width, double measure_duration) {
    const double left = in_use.beats[0].beat.beatMinPos;
    double factor = (width - left) / in_use.chart_width();
    if (!in_use.has_minimums()) factor *= ratio(in_use.control.chartDuration, measure_duration);
    for (BEATCHARTSTUFF& beat : in_use.beats) {
        beat.posStart = OVPU(left) + OVPU(beat.beat.beatStart * factor);
        beat.posEnd = OVPU(left) + OVPU(beat.beat.beatEnd * factor);
    }
}

// Beats grow from their smallest widths to those of the chart, first those that are short of room; from then
// on all grow together until the chart is only stretched.
void grow_from_minimums(OVPU width, double measure_duration) {
    const int32_t narrow = in_use.min_width(), wide = in_use.max_width();
    const OVPU left(in_use.beats[0].beat.beatMinPos);
    stretch(wide, measure_duration);

    OVPU full = left;  // the width at which every beat has what the chart gives it
    std::vector<std::pair<OVPU, OVPU>> gaps;
    for (size_t i = 0; i < in_use.beats.size(); ++i) {
        const BEATCHART& beat = in_use.beats[i].beat;
        const OVPU start = full;
        full +=
            OVPU(std::max(in_use.next_start(i) - beat.beatStart, in_use.next_minimum(i) - beat.beatMinPos));
        gaps.emplace_back(start, full + OVPU(beat.beatEnd - in_use.next_start(i)));
    }
    for (size_t i = 0; i < in_use.beats.size(); ++i) {
        BEATCHARTSTUFF& beat = in_use.beats[i];
        if (width < full) {
            const double part = ratio((width - OVPU(narrow)).value, (full - OVPU(narrow)).value);
            beat.posStart = between(OVPU(beat.beat.beatMinPos), gaps[i].first, part);
            beat.posEnd = between(OVPU(in_use.next_minimum(i)), gaps[i].second, part);
        } else {
            const double part = ratio((width - full).value, (OVPU(wide) - full).value);
            beat.posStart = between(gaps[i].first, beat.posStart, part);
            beat.posEnd = between(gaps[i].second, beat.posEnd, part);
        }
        // The measure can have another length than its chart.
        const double chart_duration = in_use.control.chartDuration;
        if (measure_duration == chart_duration) continue;
        const double change = ratio(measure_duration, chart_duration);
        beat.posStart = left + (beat.posStart - left) * change;
        beat.posEnd = left + (beat.posEnd - left) * change;
    }
}

void grow_evenly(OVPU width, double measure_duration) {
    const int32_t narrow = in_use.min_width(), wide = in_use.max_width();
    const double change = ratio(in_use.control.chartDuration, measure_duration);
    const double part = ratio(width.value - narrow, wide - narrow);
    stretch(wide, measure_duration);
    for (size_t i = 0; i < in_use.beats.size(); ++i) {
        BEATCHARTSTUFF& beat = in_use.beats[i];
        const OVPU start(beat.beat.beatMinPos * change);
        const OVPU end = i + 1 < in_use.beats.size() ? OVPU(in_use.next_minimum(i) * change) : OVPU(narrow);
        beat.posStart = between(start, beat.posStart, part);
        beat.posEnd = between(end, beat.posEnd, part);
    }
}

// All beats at their smallest widths, and narrower.
void shrink(OVPU width, double measure_duration) {
    double factor = double(width) / in_use.min_width();
    if (!in_use.has_minimums()) factor *= ratio(in_use.control.chartDuration, measure_duration);
    for (BEATCHARTSTUFF& beat : in_use.beats) beat.posStart = OVPU(beat.beat.beatMinPos * factor);
    for (size_t i = 0; i < in_use.beats.size(); ++i)
        in_use.beats[i].posEnd = i + 1 < in_use.beats.size() ? in_use.beats[i + 1].posStart : width;
}

}  // namespace

bool BEATCHARTCONTROL::LoadBeatChartControl(int16_t measure, int16_t* count) {
    const bool found = LoadOther(kBeatChartTag, uint16_t(measure), 0, this, count);
    if (!found) *this = {};
    return found;
}
void BEATCHARTCONTROL::SaveBeatChartControl(int16_t measure) const {
    SaveOther(kBeatChartTag, uint16_t(measure), 0, this);
}
bool BEATCHARTCONTROL::Copy(int16_t from, int16_t to) {
    return CopyOthers(kBeatChartTag, uint16_t(from), uint16_t(to));
}

bool BEATCHART::LoadBeatChart(int16_t measure, int16_t inci, int16_t* count) {
    const bool found = LoadOther(kBeatChartTag, uint16_t(measure), inci, this, count);
    reserved = 0;
    return found;
}
void BEATCHART::SaveBeatChart(int16_t measure, int16_t inci) const {
    SaveOther(kBeatChartTag, uint16_t(measure), inci, this);
}
bool BEATCHART::Exist(int16_t measure, int16_t inci) {
    return ExistOther(kBeatChartTag, uint16_t(measure), inci);
}
bool BEATCHART::DeleteAll(int16_t measure, int16_t from_inci) {
    return DeleteOthersMultiple(kBeatChartTag, uint16_t(measure), from_inci);
}

int16_t CreateBeatChart(int16_t measure, int16_t width, const TIMESIG& metre) {
    DeleteBeatChart(measure);
    const ODU duration = metre.CalcTotalDuration();
    BEATCHARTCONTROL control;
    control.chartDuration = duration.value;
    std::vector<BEATCHART> beats;
    for (int16_t i = 0; i < metre.CountBeats(); ++i) {
        const ODU length = metre.GetBeatDuration(i);
        BEATCHART beat;
        beat.beatPos = metre.GetBeatStart(i).value;
        beat.beatStart = i ? beats.back().beatEnd : int16_t(0);
        const int32_t room =
            width ? scaled(length.value, width, duration.value) : FetchAllotment(length).value;
        beat.beatEnd = saturated<int16_t>(beat.beatStart + room);
        beats.push_back(beat);
    }
    control.chartWidth = width ? width : beats.back().beatEnd;
    control.SaveBeatChartControl(measure);
    for (size_t i = 0; i < beats.size(); ++i) beats[i].SaveBeatChart(measure, int16_t(i + 1));
    return control.chartWidth;
}

void DeleteBeatChart(int16_t measure) {
    BEATCHART::DeleteAll(measure, 0);
    if (in_use.measure == measure) FreeBeatChartArray();
}

void LoadBeatChartArray(int16_t measure) {
    if (!measure || (in_use.measure == measure && is_current())) return;
    in_use.measure = measure;
    ReloadBeatChartArray();
}

void ReloadBeatChartArray() {
    if (!in_use.measure) return;
    in_use.document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    in_use.part = CurrOrvenaDocClass::CurrentOrvenaPart;
    in_use.edit = 0;
    in_use.width = 0;
    in_use.beats.clear();
    read_records(in_use.measure, in_use.stored);
    in_use.has_control = !in_use.stored.empty();
    in_use.control =
        in_use.has_control ? std::bit_cast<BEATCHARTCONTROL>(in_use.stored[0]) : BEATCHARTCONTROL();
    for (size_t i = 1; i < in_use.stored.size(); ++i)
        in_use.beats.push_back({std::bit_cast<BEATCHART>(in_use.stored[i]), 0, 0});
    limit_time(in_use.control.chartDuration);
    for (BEATCHARTSTUFF& each : in_use.beats) limit_time(each.beat.beatPos);
}

void FreeBeatChartArray() { in_use = {}; }
const Listener kFreesBeatChart(notices::records_restored, Turn::kEngine, FreeBeatChartArray);

const BEATCHARTSTUFF* GetBeatChartArrayBase(int16_t measure) {
    LoadBeatChartArray(measure);
    return in_use.beats.empty() ? nullptr : in_use.beats.data();
}
int16_t GetBeatChartArraySize(int16_t measure) {
    LoadBeatChartArray(measure);
    return int16_t(in_use.beats.size());
}

bool GetBeatChartControl(int16_t measure, BEATCHARTCONTROL& out) {
    LoadBeatChartArray(measure);
    if (in_use.has_control) out = in_use.control;
    return in_use.has_control;
}
void SetBeatChartControl(int16_t measure, const BEATCHARTCONTROL& control) {
    LoadBeatChartArray(measure);
    if (!in_use.has_control) return;
    in_use.control = control;
    in_use.width = 0;
    in_use.edit = GetCurrentUndoID();
}

int16_t GetBeatChartElement(int16_t measure, ODU position, BEATCHART* out) {
    LoadBeatChartArray(measure);
    int16_t found = -1;
    for (size_t i = 0; i < in_use.beats.size() && ODU(in_use.beats[i].beat.beatPos) <= position; ++i)
        found = int16_t(i + 1);
    if (out && found > 0) *out = in_use.beats[found - 1].beat;
    return found;
}

int16_t ModifyBeatChart(int16_t measure, ODU position, int16_t start, int16_t end, bool keep_width) {
    const int16_t found = GetBeatChartElement(measure, position);
    if (found < 0) return 0;
    const auto grow = [](int16_t& edge, int by) { edge = saturated<int16_t>(edge + by); };
    const size_t at = size_t(found - 1);
    if (at > 0) grow(in_use.beats[at - 1].beat.beatEnd, start);
    grow(in_use.beats[at].beat.beatStart, start);
    grow(in_use.beats[at].beat.beatEnd, end);
    for (size_t i = at + 1; i < in_use.beats.size(); ++i) {
        grow(in_use.beats[i].beat.beatStart, end);
        grow(in_use.beats[i].beat.beatEnd, end);
    }

    // No beat starts before the one before it ends.
    int16_t width = keep_width ? in_use.control.chartWidth : int16_t(0), previous = 0;
    for (BEATCHARTSTUFF& stuff : in_use.beats) {
        BEATCHART& beat = stuff.beat;
        beat.beatStart = std::max(beat.beatStart, previous);
        beat.beatEnd = std::max(beat.beatEnd, beat.beatStart);
        if (keep_width) {
            beat.beatStart = std::min(beat.beatStart, width);
            beat.beatEnd = std::min(beat.beatEnd, width);
        } else {
            width = std::max(width, beat.beatEnd);
        }
        previous = beat.beatEnd;
    }
    in_use.control.chartWidth = width;
    in_use.width = 0;
    in_use.edit = GetCurrentUndoID();
    return width;
}

void SaveBeatChartArray(int16_t measure) {
    LoadBeatChartArray(measure);
    if (!in_use.has_control) return;
    // A beat without a smallest place takes that of its neighbour.
    for (size_t i = in_use.beats.size(); i-- > 1;)
        if (!in_use.beats[i].beat.beatMinPos)
            in_use.beats[i].beat.beatMinPos =
                i + 1 < in_use.beats.size() ? in_use.beats[i + 1].beat.beatMinPos : in_use.control.minWidth;
    std::vector<OTHERBLOCK> records(in_use.beats.size() + 1);
    records[0] = std::bit_cast<OTHERBLOCK>(in_use.control);
    for (size_t i = 0; i < in_use.beats.size(); ++i)
        records[i + 1] = std::bit_cast<OTHERBLOCK>(in_use.beats[i].beat);
    SaveAllOthers(kBeatChartTag, uint16_t(in_use.measure), records.data(), int(records.size()));
    ReloadBeatChartArray();
}

void BEATCHARTSTUFF::InitBeatChartArrayWidth(int16_t measure, OVPU width) {
    LoadBeatChartArray(measure);
    if (in_use.beats.empty() || (width != 0 && in_use.width == width)) return;
    const double duration = MSPEC(measure).GetMeasureDuration().value;
    const int32_t narrow = in_use.min_width(), wide = in_use.max_width();
    if (width <= narrow)
        shrink(width, duration);
    else if (narrow <= 1 || width >= wide)
        stretch(width.value, duration);
    else if (in_use.has_minimums())
        grow_from_minimums(width, duration);
    else
        grow_evenly(width, duration);
    for (size_t i = 0; i + 1 < in_use.beats.size(); ++i)
        in_use.beats[i].posEnd = std::min(in_use.beats[i].posEnd, in_use.beats[i + 1].posStart);
    in_use.width = width;
}

OVPU ComputeIdealMeasureWidth(int16_t measure) {
    LoadBeatChartArray(measure);
    if (in_use.beats.empty()) return 0;
    const int32_t left = in_use.beats[0].beat.beatMinPos;
    if (in_use.has_minimums()) {
        int32_t width = left;
        for (size_t i = 0; i < in_use.beats.size(); ++i) {
            const BEATCHART& beat = in_use.beats[i].beat;
            width +=
                std::max(in_use.next_start(i) - beat.beatStart, in_use.next_minimum(i) - beat.beatMinPos);
        }
        return OVPU(width);
    }
    // The width at which the beat that needs most has as much room as the chart gives it.
    const int32_t narrow = in_use.min_width();
    const int32_t wide = std::max<int32_t>(in_use.chart_width(), in_use.control.maxWidth);
    const double factor = double(wide - left) / in_use.chart_width();
    int32_t width = narrow;
    for (size_t i = 0; i < in_use.beats.size(); ++i) {
        const BEATCHART& beat = in_use.beats[i].beat;
        const int32_t room = in_use.next_start(i) - beat.beatStart;
        const int32_t least = in_use.next_minimum(i) - beat.beatMinPos;
        const int32_t stretched = rounded(in_use.next_start(i) * factor) - rounded(beat.beatStart * factor);
        if (least < room && least != stretched)
            width = std::max(width, scaled(room - least, wide - narrow, stretched - least) + narrow);
    }
    return OVPU(std::min(width, wide));
}
