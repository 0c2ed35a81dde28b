#include <algorithm>
#include <ranges>

#include "app/editing/clips/failure.h"
#include "app/editing/clips/paste.h"
#include "app/editing/clips/shown_staves.h"
#include "app/editing/measures/staff_items.h"
#include "app/editing/notes/mirrors.h"
#include "app/editing/notes/ties.h"
#include "app/editing/shape_places.h"
#include "engine/records/staff_lists.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/score/frames/cells.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/score/pitch/clef_changes.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/time/regions.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/text/measure_texts.h"

namespace clips {
namespace {

// Moves what a staff has from a point on, up to the end of the score, by a time.
class Pusher {
public:
    Pusher(int16_t staff, MEASPOINT start, ODU by, int16_t last) : staff_(staff), start_(start), last_(last) {
        const ODU rest = MEASRANGE(start, {last, kMeasureEnd}).CalcRangeDuration();
        // With a metre of its own a staff can last longer than the measures do.
        time_.from = Timeline::of_score(staff, start, rest);
        while (time_.from.first() + std::ssize(time_.from.spans()) <= last)
            time_.from = Timeline::of_score(staff, start, time_.from.length() * 2 + 1);
        time_.to = Timeline::of_score(staff, start, time_.from.length() + by);
        time_.lead = by;
    }

    void notes(int16_t layer, Pourer::Arrivals& arrivals) {
        int16_t last = last_;
        while (last >= start_.measure && !fetch_CURFRAME(staff_, last, false, layer)) --last;
        if (last < start_.measure) return;

        const LayerOfStaff where{staff_, layer};
        const ODU opening = GetMeasureStart(start_.measure);
        std::vector<TGRAF> frames;
        for (int16_t measure = start_.measure; measure <= last; ++measure)
            frames.push_back(TakeFrame(where, measure));
        TGRAF head = std::move(frames[0]);
        const Timeline::Span& first = time_.from.span(start_.measure);
        frames[0] = SplitOff(head, first.from - opening, first.end - opening);
        NeedMeasure(time_({last, 0}).measure);

        // The gap is filled with rests at first: the paste then replaces them like any other music.
        const bool keeps_beats = time_.to.at(time_.lead).odu == start_.odu && has_one_metre(last);
        Pourer pourer(where, start_, std::move(head),
                      keeps_beats ? Pourer::Rhythm::kKept : Pourer::Rhythm::kRewritten, arrivals);
        for (int16_t measure = start_.measure;
             time_.to.holds({measure, kMeasureEnd}) && time_.to.span(measure).time < time_.lead; ++measure) {
            const Timeline::Span& span = time_.to.span(measure);
            pourer.add({.length = std::min(span.length(), time_.lead - span.time), .is_whole = span.opens},
                       false);
        }
        for (int16_t measure = start_.measure; TGRAF & frame : frames) {
            const Timeline::Span& span = time_.from.span(measure);
            const EKeySig key = IsPercussionStaff(staff_, measure, 0) ? EKeySig() : EKeySig(staff_, measure);
            const MSPEC from(measure), to(std::min(time_({measure, span.from}).measure, CountMeasures()));
            pourer.add({std::move(frame), span.length(), span.is_whole(),
                        from.GetTimeSig() != to.GetTimeSig(), &key},
                       false);
            ++measure;
        }
        pourer.finish();
    }

    // From the end, so that nothing moves twice.
    void items() {
        for (int16_t measure = last_; measure >= start_.measure; --measure) {
            shapes(measure);
            texts_and_midi_data(measure);
            pictures_and_ossias(measure);
        }
    }

    // An ossia goes on showing what it did, where that still begins with a measure.
    void music_of_ossias() const {
        for (eOtherKey key; key.SweepOthers(kOssiaMusicTag);) {
            OssiaMusic shown;
            LoadOther(key, &shown);
            const auto start = shown.staff == staff_ ? moved(shown.measure, ODU(0)) : std::nullopt;
            if (!start || start->odu > GetMeasureStart(start->measure)) continue;
            shown.measure = start->measure;
            SaveOther(key.tag, key.cmper, key.inci, &shown);
        }
    }

    std::vector<ClefChange> take_clefs() const {
        std::vector<ClefChange> changes =
            GetClefChanges(RegionOfStaff(staff_, {start_, {last_, kMeasureEnd}}));
        // The clef with which the staff begins stays there.
        if (!changes.empty() && start_.measure == 1 &&
            time_.from.time_of({changes[0].measure, ODU(changes[0].change.position)}) == 0 &&
            time_.from.span(1).opens)
            changes.erase(changes.begin());
        return changes;
    }

    void put_clefs(const std::vector<ClefChange>& changes) const {
        if (changes.empty()) return;
        MEASPOINT before = start_;
        if (time_.from.span(start_.measure).opens) before.odu = 0;
        before.Decrement();
        const CLEFENUM first{.clef = GetCurrentClef(staff_, before.measure, before.odu),
                             .percent = GFHOLD().percent};
        const auto set = [&](MEASPOINT from, const CLEFENUM& clef) {
            if (MSPEC::Exist(from.measure))
                CreateClefChange(RegionOfStaff(staff_, {from, from}), kClefToEnd, clef);
        };
        set(start_, first);
        for (const ClefChange& change : changes)
            set(time_({change.measure, ODU(change.change.position)}), change.change);
    }

    // Nothing for what stands before the start.
    std::optional<MEASPOINT> moved(int16_t measure, ODU position) const {
        if (!time_.from.holds({measure, position})) return {};
        const MEASPOINT point = time_({measure, position});
        NeedMeasure(point.measure);
        return point;
    }

private:
    bool has_one_metre(int16_t last) const {
        const auto spans =
            std::span(time_.to.spans())
                .first(size_t(std::min<int>(time_({last, kMeasureEnd}).measure - start_.measure + 1,
                                            int(time_.to.spans().size()))));
        return std::ranges::all_of(spans,
                                   [&](const Timeline::Span& span) { return span.end == spans[0].end; });
    }

    std::optional<DistancePlace> moved(int16_t measure, int16_t distance) const {
        const ODU position = TimeAtDistance(staff_, measure, distance);
        const std::optional<MEASPOINT> point = moved(measure, position);
        if (!point) return {};
        return point->odu == position ? DistancePlace{point->measure, distance} : PlaceAtTime(staff_, *point);
    }

    // One that the start lies in grows.
    void shapes(int16_t measure) const {
        for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(measure)) {
            SMARTSHAPE shape(mark.shape);
            const SS_MEAS_ENDPT start = shape.GetMeasStartPt(), end = shape.GetMeasEndPt();
            if (!shape.is_on_measures() || start.staff != staff_ ||
                std::max(start.measure, start_.measure) != measure)
                continue;
            const auto from = moved(start.measure, start.position);
            const auto to = from || MEASPOINT(end.measure, end.position) > start_
                                ? moved(end.measure, end.position)
                                : std::nullopt;
            if (!to) continue;
            DeleteSmartShapeMarks(shape);
            if (from) shape.SetMeasStartPt({start.staff, from->measure, from->odu});
            shape.SetMeasEndPt({end.staff, to->measure, to->odu});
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
    const MEASPOINT start_;
    const int16_t last_;
    TimeMapping time_;
};

// An expression of several staves moves on those that are pushed, and stays on the others.
void push_expressions(const Paste& paste, const Pusher& pusher, int16_t measure) {
    for (int16_t inci = MeasExprAssign::CountMeasExprAssignIncis(measure); inci-- > 0;) {
        MeasExprAssign expression(measure, inci);
        ShowStaffList staying = StavesShowing(expression), moving;
        for (const PastedStaff& staff : paste.staves) {
            const TMXREGION one = RegionOfStaff(staff.staff, MEASRANGE::all());
            ShowStaffList here = staying;
            here.PruneList(one, true), staying.PruneList(one, false);
            moving.MergeList(here);
        }
        const bool has_time = expression.IsHorzOffsetODU(false);
        const ODU position =
            has_time ? ODU(expression.horzOffset) : TimeAtDistance(0, measure, expression.horzOffset);
        const std::optional<MEASPOINT> point =
            moving.IsListEmpty() ? std::nullopt : pusher.moved(measure, position);
        if (!point) continue;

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

void PushMusicOn(Paste& paste) {
    const int16_t last = CountMeasures();
    const MEASPOINT start = paste.time.to.at(0);
    for (const PastedStaff& staff : paste.staves) {
        paste.step(staff.staff);
        const TMXREGION behind = RegionOfStaff(staff.staff, {start, {last, kMeasureEnd}});
        conv_mirror(behind);
        UnTieRegion(behind);
        Pusher pusher(staff.staff, staff.time.to.at(0), staff.time.length(), last);
        const std::vector<ClefChange> clefs = pusher.take_clefs();
        Pourer::Arrivals arrivals;
        for (const int16_t layer : paste.layers) pusher.notes(layer, arrivals);
        MoveShapesWithEntries(arrivals);
        pusher.items();
        pusher.music_of_ossias();
        pusher.put_clefs(clefs);
    }
    const Pusher of_measures(0, start, paste.time.length(), last);
    for (int16_t measure = last; measure >= start.measure; --measure)
        push_expressions(paste, of_measures, measure);
    // Nothing is deleted, and the flags of the measures follow what is left in them.
    DeleteSelectedInstMeasDetails(MakeStackRegion(kScoreStaves, start.measure, last), {});
}

}  // namespace clips
