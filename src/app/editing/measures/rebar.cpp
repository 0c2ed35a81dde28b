#include "app/editing/measures/rebar.h"

#include <algorithm>
#include <deque>
#include <map>
#include <optional>

#include "app/editing/clips/moved_items.h"
#include "app/editing/measures/key_change.h"
#include "app/editing/measures/measures.h"
#include "app/editing/measures/staff_items.h"
#include "app/editing/measures/timed_clefs.h"
#include "app/editing/notes/mirrors.h"
#include "app/editing/notes/rests.h"
#include "app/editing/notes/rhythm.h"
#include "app/editing/shape_places.h"
#include "engine/records/staff_lists.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/staff_flags.h"
#include "platform/texts.h"
#include "texts/2200-region-edits.h"

namespace {

bool stops_before(int16_t measure, const TMXREGION& region, uint16_t stops) {
    const MSPEC first(region.start.measure), previous(int16_t(measure - 1)), next(measure);
    const auto has_cell = [=](int16_t staff) { return GFHOLD::ExistGFHOLD(staff, measure); };
    const bool special = previous.GetBarline(false) != kNormalBarline || previous.HasBackwardRepeatBar() ||
                         next.HasForwardRepeatBar();
    return !next.measure || (stops & kStopAtRegionEnd && measure > region.end.measure) ||
           (stops & kStopAtSpecialBarline && special) ||
           (stops & kStopAtMetreChange && next.GetTimeSig() != first.GetTimeSig()) ||
           (stops & kStopAtKeyChange && next.key != first.key) ||
           (stops & kStopAtEmptyMeasure && std::ranges::none_of(RegionStaves(region), has_cell));
}

ODU room_in(int16_t staff, int16_t measure) {
    return std::max(TIMESIG(staff, measure).CalcTotalDuration() - GetMeasureStart(measure), ODU(1));
}

bool is_lone_rest(const TGRAF& frame) { return frame.CountEntries() == 1 && frame.entry(0)->is_rest(); }

// The lengths of a staff's measures, from the first one on.
struct StaffTimes {
    int16_t staff;
    std::vector<ODU> taken;  // as long as their music was
    std::vector<ODU> given;  // and as much room as they were given
};

// What all staves and layers of one rebarring share.
struct Range {
    const Rebar& how;
    int16_t first, last_source, last_selected;
    int16_t last;                             // grows with what overflows
    std::map<int32_t, int16_t> shape_ends{};  // where the entries with shapes have come
    std::vector<StaffTimes> times{};
    std::map<std::pair<int16_t, int16_t>, SaveMeasDur> saved{};  // by staff and measure

    SaveMeasDur before(int16_t staff, int16_t measure) const {
        for (const int16_t owner : {staff, int16_t(0)})
            if (const auto found = saved.find({owner, measure}); found != saved.end()) return found->second;
        return {staff, measure, room_in(staff, measure), GetMeasureStart(measure)};
    }
};

// The music of one layer flows through here: measure by measure it is taken out of the score, and put back as
// soon as it fills one. In between its times count from 0, and its notes in the key of the measure to be
// filled.
class Stream {
public:
    Stream(Range& range, int16_t staff, int16_t layer)
        : range_(range), how_(range.how), staff_(staff), layer_(layer), target_(range.first) {}

    bool pour() {
        for (int16_t source = range_.first; source <= range_.last_source; ++source) {
            const ODU least = take(source);
            while (target_ <= source &&
                   waiting_.CalcTotalElapsedDuration() + backlog_length_ >= std::max(room(), least))
                put(std::max(room(), least));
        }
        for (strip_padding(); waiting_.CountEntries() || !backlog_.empty(); put(room())) {
            if (target_ <= range_.last) continue;
            if (!AddMeasures({.before = target_, .for_old_music = true, .lay_out = false})) return false;
            range_.last = target_;
            HoldPitches(waiting_, std::exchange(key_, key_at(target_)), key_at(target_));
        }
        return true;
    }

    StaffTimes times() const { return {staff_, taken_, given_}; }

private:
    ODU room() const { return room_in(staff_, target_); }
    EKeySig key_at(int16_t measure) const {
        measure = std::min(measure, CountMeasures());
        return IsPercussionStaff(staff_, measure, 0) ? EKeySig() : EKeySig(staff_, measure);
    }

    ODU old_length(int16_t measure) const { return range_.before(staff_, measure).duration; }

    // Answers the least room that its music is to be given.
    ODU take(int16_t measure) {
        TGRAF music;
        const uint16_t number = fetch_CURFRAME(staff_, measure, false, layer_);
        if (number) music.frame_tgf(staff_, measure, number, false, nullptr, false);
        del_FRAME(staff_, measure, number);

        const ODU lead = music.CountEntries() ? music.entry(0)->elldur - GetMeasureStart(measure) : ODU(0);
        music.relDur(0, true);
        AddTgrafRests(music, lead, kPadRest, 0);
        const bool is_whole_rest = IsWholeMeasureRest(music);
        if (is_whole_rest && how_.whole_rests && old_length(measure) > 0) {
            music.entry(0)->duration = std::min(old_length(measure), ODU(INT16_MAX));
            music.relDur(0, true);
            whole_rests_.push_back(music.entry(0)->entnum);
        }
        const ODU own_length = music.CalcTotalElapsedDuration();
        const bool fills =
            music.CountEntries() ? how_.fill_short : how_.fill_empty || measure > range_.last_selected;
        if (fills) PadTgrafWithRests(music, old_length(measure), kPadRest);
        // What comes next follows the first voice.
        CompleteFirstVoice(music, kPadRest);
        taken_.push_back(music.CalcTotalElapsedDuration());

        backlog_length_ += taken_.back();
        if (music.CountEntries()) backlog_.push_back({std::move(music), key_at(measure), taken_.back()});
        return how_.keep_overfull && measure > range_.first && !is_whole_rest ? own_length : ODU(0);
    }

    // Until more than this waits, or all.
    void bring_up(ODU length) {
        for (; !backlog_.empty() && waiting_.CalcTotalElapsedDuration() <= length; backlog_.pop_front()) {
            Taken& next = backlog_.front();
            backlog_length_ -= next.length;
            HoldPitches(next.music, next.key, key_);
            const int16_t behind = waiting_.CountEntries();
            waiting_.CopyPartialTGF(next.music, 0, behind, next.music.CountEntries());
            waiting_.relDur(0, true);
            if (how_.rewrite_notes && how_.merge) JoinCutTuplet(waiting_, behind);
        }
    }

    void strip_padding() {
        for (; !backlog_.empty(); backlog_.pop_back()) {
            StripPadRests(backlog_.back().music, kPadRest);
            if (backlog_.back().music.CountEntries()) return;
        }
        StripPadRests(waiting_, kPadRest);
    }

    void put(ODU length) {
        bring_up(length);
        const int16_t behind = waiting_.SplitTGF(length, true, false, 0, false);
        const int16_t count = behind < 0 ? waiting_.CountEntries() : behind;
        TGRAF music;
        music.CopyPartialTGF(waiting_, 0, 0, count);
        waiting_.DeleteTGFEntries(0, count);
        waiting_.relDur(0, true);
        given_.push_back(length);

        write(music);
        for (const TENTRY& entry : music.entries)
            if (entry.flags2 & kHasSmartShapes) range_.shape_ends[entry.entnum] = target_;
        const EKeySig next_key = key_at(++target_);
        HoldPitches(waiting_, std::exchange(key_, next_key), next_key);
    }

    void write(TGRAF& music) {
        const TIMESIG metre(staff_, target_);
        const ODU start = GetMeasureStart(target_);
        music.relDur(start, true);
        if (is_lone_rest(music) && music.entry(0)->end() == metre.CalcTotalDuration() && start == 0 &&
            std::ranges::count(whole_rests_, music.entry(0)->entnum)) {
            music.entry(0)->duration = kWholeNote;
        } else {
            PadTgrafWithRests(music, metre.CalcTotalDuration(), kPadRest, start);
            ReduceEntries(music, metre,
                          {.notes = how_.rewrite_notes, .all_rests = true, .merge = how_.merge});
        }
        if (how_.rebeam) music.rebeam(metre, 0, kMeasureEnd, true, true);
        if (!IsPercussionStaff(staff_, target_, 0)) music.harm_const(staff_, target_, false, &key_, true);
        music.SaveTGRAF(staff_, target_, layer_, nullptr, kLeaveTies, false, false, false);
    }

    Range& range_;
    const Rebar& how_;
    int16_t staff_, layer_;
    int16_t target_;
    EKeySig key_ = key_at(target_);
    TGRAF waiting_;
    // Behind it, measure by measure: in one frame, much overflow would be gone through again for each
    // measure.
    struct Taken {
        TGRAF music;
        EKeySig key;
        ODU length;
    };
    std::deque<Taken> backlog_;
    ODU backlog_length_;
    std::vector<int32_t> whole_rests_;
    std::vector<ODU> taken_, given_;
};

// Clefs, and what else hangs on measures, go with the lowest layer that has music.
bool rebar_staff(Range& range, int16_t staff) {
    uint16_t used = 0;
    for (int16_t measure = range.first; measure <= range.last_source; ++measure)
        used |= GetLayerUsage(staff, measure);
    const TimedClefs clefs(staff, range.first, range.last_source);
    StaffTimes times{staff, {}, {}};
    for (int16_t measure = range.first; measure <= range.last_source; ++measure)
        times.taken.push_back(range.before(staff, measure).duration);
    bool has_music = false;
    for (const int16_t layer : LayersWithin(range.how.layers)) {
        if (!(used >> layer & 1)) continue;
        Stream stream(range, staff, layer);
        if (!stream.pour()) return false;
        if (!std::exchange(has_music, true)) times = stream.times();
    }
    for (auto measure = int16_t(range.first + times.given.size()); measure <= range.last; ++measure)
        times.given.push_back(room_in(staff, measure));
    if (has_music && range.how.move_clefs) clefs.save(times.taken, times.given);
    range.times.push_back(std::move(times));
    return true;
}

clips::TimeMapping mapping(const Range& range, const StaffTimes& times) {
    clips::TimeMapping time{clips::Timeline(range.first), clips::Timeline(range.first)};
    int16_t measure = range.first;
    for (const ODU length : times.taken) {
        const ODU start = range.before(times.staff, measure++).start;
        time.from.add(start, start + length, true, true);
    }
    measure = range.first;
    for (const ODU length : times.given) {
        const ODU start = GetMeasureStart(measure);
        // The time of empty measures can be lost at the end: what hung there stays in the last one.
        const ODU lost = measure++ < range.last ? ODU(0) : time.from.length() - time.to.length() - length;
        time.to.add(start, start + length + std::max(lost, ODU(0)), true, true);
    }
    return time;
}

void move_items(const Range& range) {
    std::vector<int16_t> staves;
    for (const StaffTimes& times : range.times) {
        staves.push_back(times.staff);
        clips::MoveStaffItems(times.staff, mapping(range, times));
    }
    if (!staves.empty()) clips::MoveExpressions(staves, mapping(range, range.times[0]));
    // Nothing is deleted, and the flags of the measures follow what is left in them.
    DeleteSelectedInstMeasDetails(MakeStackRegion(kScoreStaves, range.first, range.last), {});
}

}  // namespace

bool MMReBarMusic(const TMXREGION& region, const Rebar& how) {
    const std::vector<int16_t> staves = RegionStaves(region);
    if (staves.empty() || !MSPEC::Exist(region.start.measure)) return false;
    TMXREGION whole = region;
    for (whole.end.measure = region.start.measure;
         !stops_before(int16_t(whole.end.measure + 1), region, how.stops);)
        ++whole.end.measure;

    CancellableEdit edit(kUndoRebar);
    Progress progress(region, int32_t(staves.size()));
    conv_mirror(whole);
    Range range{how, whole.start.measure, whole.end.measure, region.end.measure, whole.end.measure};
    for (const SaveMeasDur& length : how.lengths) range.saved[{length.staff, length.measure}] = length;
    for (const int16_t staff : staves)
        if (!progress.step(staff, 0) || (staff != kTapTempoStaff && !rebar_staff(range, staff))) return false;
    MoveShapesWithEntries(range.shape_ends);
    move_items(range);
    DeleteMirrorsOfLostEntries();
    edit.end();
    return true;
}
