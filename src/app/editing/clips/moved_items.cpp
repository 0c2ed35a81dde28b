#include "app/editing/clips/moved_items.h"

#include <algorithm>
#include <optional>
#include <ranges>

#include "app/editing/clips/failure.h"
#include "app/editing/clips/paste.h"
#include "app/editing/clips/shown_staves.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/details.h"

namespace clips {
namespace {

std::optional<MEASPOINT> moved(const TimeMapping& time, int16_t measure, ODU position) {
    if (!time.from.holds({measure, position})) return {};
    const MEASPOINT point = time({measure, position});
    NeedMeasure(point.measure);
    return point;
}

// In an order in which nothing moves twice: from the end what goes on, then from the start what goes back.
template <class Move>
void for_each_measure(const TimeMapping& time, Move move) {
    const auto& spans = time.from.spans();
    const auto goes_back = [&](int16_t measure) {
        return time({measure, time.from.span(measure).from}).measure < measure;
    };
    const int16_t first = time.from.first(),
                  last = int16_t(std::min<int>(int(first + std::ssize(spans)) - 1, CountMeasures()));
    for (int16_t measure = last; measure >= first; --measure)
        if (!goes_back(measure)) move(measure);
    for (int16_t measure = first; measure <= last; ++measure)
        if (goes_back(measure)) move(measure);
}

class StaffItems {
public:
    StaffItems(int16_t staff, const TimeMapping& time) : staff_(staff), time_(time) {}

    void move(int16_t measure) const {
        shapes(measure);
        for (const RecordKind& kind : KindsThatLie(Lies::kUnderStaffAndMeasure))
            if (kind.tag == kMidiDataTag)
                midi_data(measure);
            else if (kind.place.unit != PlaceInMeasure::kNone)
                details(kind, measure);
    }

private:
    std::optional<MEASPOINT> moved(int16_t measure, ODU position) const {
        return clips::moved(time_, measure, position);
    }
    std::optional<DistancePlace> moved(int16_t measure, int16_t distance) const {
        const ODU position = TimeAtDistance(staff_, measure, distance);
        const std::optional<MEASPOINT> point = moved(measure, position);
        if (!point) return {};
        return point->odu == position ? DistancePlace{point->measure, distance} : PlaceAtTime(staff_, *point);
    }

    void shapes(int16_t measure) const {
        const MEASPOINT first(time_.from.first(), time_.from.spans()[0].from);
        for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(measure)) {
            SMARTSHAPE shape(mark.shape);
            const SS_MEAS_ENDPT start = shape.GetMeasStartPt(), end = shape.GetMeasEndPt();
            if (!shape.is_on_measures() || start.staff != staff_ ||
                std::max(start.measure, first.measure) != measure)
                continue;
            const MEASPOINT start_place(start.measure, start.position), end_place(end.measure, end.position);
            const auto from = moved(start.measure, start.position);
            const auto to = from || end_place > first ? moved(end.measure, end.position) : std::nullopt;
            if (from.value_or(start_place) == start_place && to.value_or(end_place) == end_place) continue;
            DeleteSmartShapeMarks(shape);
            if (from) shape.SetMeasStartPt({start.staff, from->measure, from->odu});
            if (to) shape.SetMeasEndPt({end.staff, to->measure, to->odu});
            shape.Save();
            CreateSmartShapeMarks(shape);
        }
    }

    // Where a record that knows its place in the measure comes to lie: another measure, and the place there.
    std::optional<std::pair<int16_t, int16_t>> moved(const PlaceInMeasure& place, int16_t measure,
                                                     const DETAILBLOCK& record) const {
        if (place.unit == PlaceInMeasure::kDistance) {
            const auto there = moved(measure, int16_t(place.of(record)));
            return there ? std::optional(std::pair(there->measure, there->distance)) : std::nullopt;
        }
        const auto there = moved(measure, ODU(place.of(record)));
        return there ? std::optional(std::pair(there->measure, saturated<int16_t>(there->odu.value)))
                     : std::nullopt;
    }

    void details(const RecordKind& kind, int16_t measure) const {
        const int incis = int(kind.takes);
        eDetailKey key{kind.tag, uint16_t(staff_), uint16_t(measure), 0};
        for (int n = CountDetailIncis(key.tag, key.cmper1, key.cmper2) / incis; n-- > 0;) {
            key.inci = int16_t(n * incis);
            DETAILBLOCK record;
            LoadDetail(key, &record);
            const auto there = moved(kind.place, measure, record);
            if (!there) continue;
            record.words[kind.place.word] = uint16_t(there->second);
            SaveDetail(key.tag, key.cmper1, key.cmper2, key.inci, &record);
            for (int i = 0; i < incis && there->first != measure; ++i)
                MoveDetailInci(key.tag, key.cmper1, key.cmper2, key.inci, key.cmper1, uint16_t(there->first));
            if (kind.item == kMeasureTextItem) SetMeasureFlag2(there->first, kHasMeasureText);
            if (kind.item == kOssiaItem) SetMeasureFlag2(there->first, kHasOssias);
        }
    }

    // They stand in the order of their times.
    void midi_data(int16_t measure) const {
        std::vector<std::pair<MidiExprs, int16_t>> data;
        for (int16_t inci = MidiExprs::CountIncis(staff_, measure); inci-- > 0;) {
            MidiExprs event;
            event.LoadMidiExprs(staff_, measure, inci);
            const auto point = moved(measure, ODU(event.time));
            if (!point) continue;
            event.time = point->odu.value;
            data.emplace_back(event, point->measure);
            MidiExprs::Delete(staff_, measure, inci);
        }
        for (const auto& [event, to] : data | std::views::reverse) event.InsertMidiExprs(staff_, to);
    }

    const int16_t staff_;
    const TimeMapping& time_;
};

void move_expressions(std::span<const int16_t> staves, const TimeMapping& time, int16_t measure) {
    for (int16_t inci = MeasExprAssign::CountMeasExprAssignIncis(measure); inci-- > 0;) {
        MeasExprAssign expression(measure, inci);
        ShowStaffList staying = StavesShowing(expression), moving;
        for (const int16_t staff : staves) {
            const TMXREGION one = RegionOfStaff(staff, MEASRANGE::all());
            ShowStaffList here = staying;
            here.PruneList(one, true), staying.PruneList(one, false);
            moving.MergeList(here);
        }
        const bool has_time = expression.IsHorzOffsetODU(false);
        const ODU position =
            has_time ? ODU(expression.horzOffset) : TimeAtDistance(0, measure, expression.horzOffset);
        const std::optional<MEASPOINT> point =
            moving.IsListEmpty() ? std::nullopt : moved(time, measure, position);
        if (!point || *point == MEASPOINT(measure, position)) continue;

        const int16_t made = MeasExprAssign::CopyInci(measure, inci, point->measure);
        MeasExprAssign copy(point->measure, made);
        if (has_time) copy.horzOffset = saturated<int16_t>(point->odu.value);
        if (!staying.IsListEmpty()) ShowOnStaves(copy, moving), ShowOnStaves(expression, staying);
        copy.SaveExprAssign(point->measure, made);
        SetMeasureFlag2(point->measure, kHasMeasureExpressions);
        if (staying.IsListEmpty())
            MeasExprAssign::DeleteMeasExprAssign(measure, inci);
        else
            expression.SaveExprAssign(measure, inci);
    }
}

}  // namespace

void MoveStaffItems(int16_t staff, const TimeMapping& time) {
    const StaffItems items(staff, time);
    for_each_measure(time, [&](int16_t measure) { items.move(measure); });
}

void MoveExpressions(std::span<const int16_t> staves, const TimeMapping& time) {
    for_each_measure(time, [&](int16_t measure) { move_expressions(staves, time, measure); });
}

}  // namespace clips
