#include <algorithm>

#include "app/editing/clips/failure.h"
#include "app/editing/clips/moved_items.h"
#include "app/editing/clips/paste.h"
#include "app/editing/measures/staff_items.h"
#include "app/editing/notes/mirrors.h"
#include "app/editing/notes/ties.h"
#include "app/editing/shape_places.h"
#include "engine/records/staff_lists.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pages/parts.h"
#include "engine/score/pitch/clef_changes.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/time/regions.h"
#include "engine/store/current_document.h"
#include "engine/store/tables/others.h"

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

    // An ossia goes on showing what it did, where that still begins with a measure.
    void music_of_ossias() const {
        for (eOtherKey key; key.SweepOthers(kOssiaMusicTag);) {
            OssiaMusic shown;
            LoadOther(key, &shown);
            if (shown.staff != staff_ || !time_.from.holds({shown.measure, 0})) continue;
            const MEASPOINT start = time_({shown.measure, 0});
            if (start.odu > GetMeasureStart(start.measure)) continue;
            NeedMeasure(start.measure);
            shown.measure = start.measure;
            SaveOther(key.tag, key.cmper, key.inci, &shown);
        }
    }

    void staff_styles() const {
        for (const int16_t part : ScoreAndParts()) {
            const StCurrentPart there(part);
            if (STAFFSTYLE_ASSIGN_LIST styles(staff_); styles.InsertDuration(start_, time_.lead))
                styles.SaveStaffStyleAssignmentList(staff_);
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

    const TimeMapping& time() const { return time_; }

private:
    bool has_one_metre(int16_t last) const {
        const auto spans =
            std::span(time_.to.spans())
                .first(size_t(std::min<int>(time_({last, kMeasureEnd}).measure - start_.measure + 1,
                                            int(time_.to.spans().size()))));
        return std::ranges::all_of(spans,
                                   [&](const Timeline::Span& span) { return span.end == spans[0].end; });
    }

    const int16_t staff_;
    const MEASPOINT start_;
    const int16_t last_;
    TimeMapping time_;
};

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
        MoveStaffItems(staff.staff, pusher.time());
        pusher.music_of_ossias();
        pusher.staff_styles();
        pusher.put_clefs(clefs);
    }
    std::vector<int16_t> staves;
    for (const PastedStaff& staff : paste.staves) staves.push_back(staff.staff);
    MoveExpressions(staves, Pusher(0, start, paste.time.length(), last).time());
    // Nothing is deleted, and the flags of the measures follow what is left in them.
    DeleteSelectedInstMeasDetails(MakeStackRegion(kScoreStaves, start.measure, last), {});
}

}  // namespace clips
