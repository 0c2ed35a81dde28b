#include "app/midi/edits/edited_measure.h"

#include <algorithm>
#include <cstdlib>

#include "app/midi/edits/midi_action.h"
#include "app/midi/edits/midi_edits.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/time/time_signature.h"

bool EditedMeasure::holds(ODU position) const {
    const auto is_in = [&](const TMXREGION& stretch) {
        return stretch.start.measure <= measure() && measure() <= stretch.end.measure &&
               RegionSpan(stretch, measure()).holds(position);
    };
    return span.holds(position) && (!selection || std::ranges::any_of(selection->stretches, is_in));
}

bool EditedMeasure::holds_note(int32_t entry, int16_t id) const {
    return !selection || selection->notes.contains({entry, id});
}

std::vector<EditedMeasure> MeasuresToEdit(const TMXREGION& region, const MidiSelection* selection) {
    std::vector<EditedMeasure> all;
    const int16_t staff = GetInst(region.start);
    ODU duration;
    for (const int16_t measure : RegionMeasures(region)) {
        EditedMeasure where;
        IntersectOrvenaRegion(where.region, region, measure);
        where.span = RegionSpan(region, measure);
        where.selection = selection;
        where.first = std::max(where.span.from, GetMeasureStart(measure));
        where.end =
            std::max(where.first, std::min(where.span.to, TIMESIG(staff, measure).CalcTotalDuration()));
        where.offset = duration - where.first;
        duration += where.end - where.first;
        all.push_back(where);
    }
    for (EditedMeasure& where : all) where.duration = duration;
    return all;
}

namespace {

// At the start of what is selected of the measure, or of each stretch that begins there.
std::vector<NewMidiValue> SetValues(const MIDIACTION& action, const EditedMeasure& where) {
    if (!where.selection) return {{where.first, action.value1}};
    std::vector<NewMidiValue> values;
    for (const TMXREGION& stretch : where.selection->stretches)
        if (stretch.start.measure == where.measure()) values.push_back({stretch.start.odu, action.value1});
    return values;
}

}  // namespace

std::vector<NewMidiValue> NewMidiValues(const MIDIACTION& action, const EditedMeasure& where) {
    if (action.editKind == MidiEditKind::kSetTo) return SetValues(action, where);
    const int64_t from = where.since_start(where.first).value, to = where.since_start(where.end).value,
                  duration = where.duration.value;
    const int64_t rise = int64_t(action.value2) - action.value1, step = std::max(std::abs(action.value3), 1);
    const int64_t height = std::abs(rise), steps = height / step;
    std::vector<NewMidiValue> values;
    const auto add = [&](int64_t time, int64_t risen) {
        const ODU position = ODU(time) - where.offset;
        if (time >= from && time < to && where.holds(position))
            values.push_back({position, int32_t(action.value1 + risen)});
    };
    if (from == 0) values.push_back({where.first, action.value1});
    if (steps > duration) {  // one for each ODU
        for (int64_t time = std::max<int64_t>(from, 1); time < to; ++time)
            add(time, scaled(rise, time, duration));
    } else if (duration > 0) {
        const int64_t before = from * height / (duration * step);
        for (int64_t i = std::max<int64_t>(before, 1); i <= steps; ++i) {
            const int64_t time = scaled(duration, i * step, height);
            if (time >= to) break;
            add(time, rise < 0 ? -i * step : i * step);
        }
    }
    return values;
}
