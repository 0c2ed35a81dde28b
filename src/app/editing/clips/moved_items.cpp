#include "app/editing/clips/moved_items.h"

#include <algorithm>
#include <optional>
#include <ranges>

#include "app/editing/clips/failure.h"
#include "app/editing/clips/paste.h"
#include "app/editing/clips/shown_staves.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/store/tables/details.h"
#include "engine/text/measure_texts.h"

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
        texts_and_midi_data(measure);
        pictures_and_ossias(measure);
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

    void texts_and_midi_data(int16_t measure) const {
        const auto cell = [&](int16_t tag) {
            return CountDetailIncis(tag, uint16_t(staff_), uint16_t(measure));
        };
        for (int16_t inci = cell(kMeasureTextTag); inci-- > 0;) {
            MeasTextAssign text;
            text.LoadMeasTextAssign(staff_, measure, inci);
            const auto point = moved(measure, ODU(text.horz));
            if (!point) continue;
            text.horz = saturated<int16_t>(point->odu.value);
            text.SaveMeasTextAssign(staff_, point->measure,
                                    move_inci(kMeasureTextTag, measure, inci, point->measure));
            SetMeasureFlag2(point->measure, kHasMeasureText);
        }
        std::vector<std::pair<MidiExprs, int16_t>> data;
        for (int16_t inci = cell(kMidiDataTag); inci-- > 0;) {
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

    int16_t move_inci(int16_t tag, int16_t measure, int16_t inci, int16_t to) const {
        return to == measure ? inci
                             : MoveDetailInci(tag, uint16_t(staff_), uint16_t(measure), inci,
                                              uint16_t(staff_), uint16_t(to));
    }

    void pictures_and_ossias(int16_t measure) const {
        TGRAPHIC picture;
        int16_t index = 0;
        while (LoadMeasGraphic(picture, staff_, measure, index)) ++index;
        while (index-- > 0 && LoadMeasGraphic(picture, staff_, measure, index)) {
            const auto place = moved(measure, picture.x);
            if (!place) continue;
            picture.x = place->distance;
            SaveMeasGraphic(picture, staff_, place->measure,
                            place->measure == measure
                                ? index
                                : MoveOneMeasGraphicAssign(staff_, measure, index, staff_, place->measure));
        }
        for (int16_t inci = CountDetailIncis(kOssiaAssignmentTag, uint16_t(staff_), uint16_t(measure));
             inci-- > 0;) {
            MeasOssiaAssign ossia;
            ossia.LoadMeasOssiaAssign(staff_, measure, inci);
            const auto place = moved(measure, ossia.horz);
            if (!place) continue;
            ossia.horz = place->distance;
            ossia.SaveMeasOssiaAssign(staff_, place->measure,
                                      move_inci(kOssiaAssignmentTag, measure, inci, place->measure));
            SetMeasureFlag2(place->measure, kHasOssias);
        }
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
