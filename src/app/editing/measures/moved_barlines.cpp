#include "app/editing/measures/moved_barlines.h"

#include <algorithm>

#include "app/editing/measures/cut_measures.h"
#include "app/editing/measures/key_change.h"
#include "app/editing/measures/measures.h"
#include "engine/layout/pages/locks.h"
#include "engine/records/staff_lists.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/pages/parts.h"
#include "engine/score/performance/audio_clips.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/time/regions.h"
#include "engine/store/current_document.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/others.h"

namespace {

bool has_music(int first, int last) {
    return first <= last &&
           GetLayerUsageInRegion(MakeStackRegion(kScoreStaves, int16_t(first), int16_t(last))) != 0;
}

// Where the music jumps or stops behind it. Other text repeats are places to jump to.
bool stands_at_end(const TextRepeatAssign& text) {
    return text.GetRepeatAction() != kRepeatDoesNothing ||
           TextRepeatDef(text.defNum).GetJustification() == kTextRepeatRight;
}

bool has_text_repeat(int16_t measure, bool at_end) {
    TextRepeatAssign text;
    for (int16_t i = 0; text.LoadTextRepeatAssign(measure, i); ++i)
        if (stands_at_end(text) == at_end) return true;
    return false;
}

// Those that begin a repeat, an ending, a section or a key, or are jumped to.
std::set<int16_t> find_fixed_starts(int16_t first, int16_t last) {
    std::set<int16_t> found;
    ChangeRepeatTargets([&](int16_t measure, RepeatAction action, int16_t& target) {
        found.insert(int16_t(target + (action == kRepeatByMeasures ? measure : 0)));
    });
    int16_t ending = 0;
    for (int16_t measure = first; measure <= last; ++measure) {
        const MSPEC record(measure), before(int16_t(measure - 1));
        if (record.HasForwardRepeatBar() || has_text_repeat(measure, false) || record.key != before.key)
            found.insert(measure);
        if (RepeatEndingStart::Exist(measure)) {
            found.insert(measure);
            // An open ending doesn't say how far it goes: as long as the one that it stands for.
            const int16_t other = std::exchange(ending, measure);
            if (other && before.HasBackwardRepeatBar()) found.insert(int16_t(2 * measure - other));
        }
        if (record.flags1 & kClosingBarline || has_text_repeat(measure, true) ||
            WholeMeasureBeside(0, measure))
            found.insert(int16_t(measure + 1));
    }
    return found;
}

}  // namespace

MovedBarlines::MovedBarlines(const std::vector<int16_t>& measures) {
    if (measures.empty()) return;
    first_ = measures.front(), last_ = measures.back();
    while (last_ >= first_ && !has_music(last_, last_)) --last_;
    time_.from = time_.to = clips::Timeline(first_);
    for (int16_t measure = first_; measure <= last_; ++measure) {
        const ODU end = MSPEC(measure).GetTimeSig().CalcTotalDuration();
        time_.from.add(GetMeasureStart(measure), end, true, true);
    }
    fixed_starts_ = find_fixed_starts(first_, last_);
}

bool MovedBarlines::MakeMeasures() {
    const ODU whole = MSPEC(first_).GetTimeSig().CalcTotalDuration();
    std::vector<std::pair<int16_t, ODU>> short_measures;
    ODU start = GetMeasureStart(first_), music;
    for (int16_t measure = first_; measure <= last_; ++measure) {
        music += time_.from.span(measure).length();
        const bool is_cut = measure < last_ && fixed_starts_.contains(int16_t(measure + 1));
        while (music >= whole - start || (music > 0 && (is_cut || measure == last_))) {
            const ODU length = std::min(music, whole - start);
            const bool is_short = is_cut && length < whole - start;
            time_.to.add(start, is_short ? start + length : whole, true, true);
            if (is_short) short_measures.emplace_back(last(), start + length);
            music -= length, start = 0;
        }
    }
    const int missing = first_ + int(time_.to.spans().size()) - 1 - last_;
    if (missing > 0 &&
        !AddMeasures(
            {.count = missing, .before = int16_t(last_ + 1), .for_old_music = true, .lay_out = false}))
        return false;
    for (const auto& [measure, length] : short_measures) CutShort(measure, length);
    return true;
}

// Rests that only filled the last measure are gone from the score's end.
void MovedBarlines::leave_out_silent_end() {
    if (has_music(std::max(last(), last_) + 1, CountMeasures())) return;
    constexpr uint16_t kHasItems = kHasMeasureText | kHasOssias | kHasMeasureExpressions;
    std::vector<clips::Timeline::Span> spans = time_.to.spans();
    const ODU end = time_.to.length();
    for (int16_t measure = last(); measure > first_; --measure, spans.pop_back()) {
        const MSPEC record(measure);
        if (has_music(measure, measure) || record.flags2 & kHasItems || record.flags1 & kHasSmartShapeMarks)
            break;
    }
    time_.to = clips::Timeline(first_);
    for (const clips::Timeline::Span& span : spans)
        time_.to.add(span.from, &span == &spans.back() ? span.from + end - span.time : span.end, true, true);
}

bool MovedBarlines::Follow() {
    const int16_t made_last = std::max(last(), last_);
    leave_out_silent_end();
    // What counts from the repeat's own measure does so again when that has its place.
    ChangeRepeatTargets([this](int16_t measure, RepeatAction action, int16_t& target) {
        target = renamed(target + (action == kRepeatByMeasures ? measure : 0));
    });
    move_barlines();
    move_repeats();
    ChangeRepeatTargets([](int16_t measure, RepeatAction action, int16_t& target) {
        if (action == kRepeatByMeasures) target = int16_t(target - measure);
    });

    move_tempo();
    move_audio_clips();
    carry_out();
    move_number_regions();
    move_keys(0);
    for (const int16_t staff : AllStaves())
        if (STAFFSPEC(staff, first_, 0).has(kStaffHasOwnKey)) move_keys(staff);
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        move_page_breaks();
    }
    const bool has_superfluous = last() < made_last && !has_music(last() + 1, made_last);
    return !has_superfluous ||
           MMDeleteRegion(MakeStackRegion(kScoreStaves, int16_t(last() + 1), made_last), false);
}

// The measure that begins at the barline next to where this one began.
int16_t MovedBarlines::start_of(int old_measure) const {
    if (old_measure > last_) return int16_t(last() + 1);
    const ODU time = time_.from.span(old_measure).time;
    const int16_t measure = time_.to.at(time).measure;
    const clips::Timeline::Span& there = time_.to.span(measure);
    const bool next_is_nearer = (time - there.time) * 2 >= there.length();
    return std::min(int16_t(measure + next_is_nearer), last());
}

int16_t MovedBarlines::end_of(int old_measure) const {
    return std::max(int16_t(start_of(old_measure + 1) - 1), first_);
}

// For records that name a measure, or the first one behind several.
int16_t MovedBarlines::renamed(int measure) const {
    return first_ <= measure && measure <= last_ + 1 ? start_of(measure) : int16_t(measure);
}

// Measures that form one system, or are drawn as one rest.
template <class Run>
MeasureRenaming::Runs<Run> MovedBarlines::renamed_run(int16_t start, Run run) const {
    start = renamed(start), run.endMeasure = renamed(run.endMeasure);
    return start < run.endMeasure ? Runs<Run>{{start, run}} : Runs<Run>();
}
MeasureRenaming::Runs<FREEZMEAS> MovedBarlines::renamed(int16_t start, FREEZMEAS system) const {
    return renamed_run(start, system);
}
MeasureRenaming::Runs<MULTIMEASREST> MovedBarlines::renamed(int16_t start, MULTIMEASREST rest) const {
    return renamed_run(start, rest);
}

void MovedBarlines::move_barlines() const {
    std::vector<MSPEC> before;
    for (int16_t measure = first_; measure <= last_; ++measure) {
        MSPEC record = before.emplace_back(measure);
        record.SetHasForwardRepeatBar(false);
        record.SetHasBackwardRepeatBar(false);
        record.SetBarline(true, kDocumentBarline);
        record.SetBarline(false, kNormalBarline);
        set_bits(record.flags2, kHasEnding | kSystemBreak, false);
        record.SaveMSPEC();
    }
    for (const MSPEC& old : before) {
        MSPEC start(start_of(old.measure));
        if (old.HasForwardRepeatBar()) start.SetHasForwardRepeatBar(true);
        if (const Barline kind = old.GetBarline(true); kind != kDocumentBarline)
            start.SetBarline(true, kind, old.leftBarShape);
        if (RepeatEndingStart::Exist(old.measure)) start.flags2 |= kHasEnding;
        start.flags2 |= old.flags2 & kSystemBreak;
        start.SaveMSPEC();

        MSPEC end(end_of(old.measure));
        if (const Barline kind = old.GetBarline(false); kind != kNormalBarline)
            end.SetBarline(false, kind, old.barShape);
        if (old.HasBackwardRepeatBar()) {
            end.SetHasBackwardRepeatBar(true);
            end.flags2 |= old.flags2 & kHasEnding;
        }
        end.SaveMSPEC();
    }
}

void MovedBarlines::move_repeats() const {
    for (const RecordKind& kind : RecordKinds()) {
        if (kind.goes != Goes::kWithItsStart && kind.goes != Goes::kWithItsEnd) continue;
        const auto place = [&](int16_t measure) {
            return kind.goes == Goes::kWithItsStart ? start_of(measure) : end_of(measure);
        };
        const auto move = [&](int16_t measure) {
            if (ExistOther(kind.tag, uint16_t(measure)))
                MoveOthers(kind.tag, uint16_t(measure), uint16_t(place(measure)));
        };
        // In an order in which nothing comes to lie where something still waits to go.
        for (int16_t measure = last_; measure >= first_; --measure)
            if (place(measure) > measure) move(measure);
        for (int16_t measure = first_; measure <= last_; ++measure)
            if (place(measure) < measure) move(measure);
    }

    std::vector<std::pair<int16_t, int16_t>> texts;
    for (int16_t measure = first_; measure <= last_; ++measure)
        for (int16_t i = 0; i < TextRepeatAssign::CountLogIncis(measure); ++i) texts.emplace_back(measure, i);
    for (; !texts.empty(); texts.pop_back()) {
        const auto [measure, index] = texts.back();
        const bool at_end = stands_at_end(TextRepeatAssign(measure, index));
        TextRepeatAssign::Move(measure, index, at_end ? end_of(measure) : start_of(measure));
    }
    for (int16_t measure = first_; measure <= std::max(last(), last_); ++measure) {
        MSPEC record(measure);
        set_bits(record.flags2, kHasTextRepeats, TextRepeatAssign::Exist(measure));
        record.SaveMSPEC();
    }
}

void MovedBarlines::move_page_breaks() const {
    std::vector<int16_t> starts;
    const auto set_break = [](int16_t measure, bool on) {
        MSPEC record(measure);
        set_bits(record.flags3, kPageBreak, on);
        record.SaveMSPEC();
    };
    for (int16_t measure = first_; measure <= last_; ++measure) {
        if (!(MSPEC(measure).flags3 & kPageBreak)) continue;
        starts.push_back(start_of(measure));
        set_break(measure, false);
    }
    for (const int16_t measure : starts) set_break(measure, true);
}

void MovedBarlines::move_tempo() const {
    std::vector<std::pair<int16_t, TempoDef>> changes;
    for (int16_t measure = first_; measure <= last_; ++measure) {
        for (int16_t inci = 0; inci < TempoDef::Count(measure); ++inci)
            changes.emplace_back(measure, TempoDef(measure, inci));
        TempoDef::Delete(measure);
    }
    for (auto& [measure, tempo] : changes) {
        const MEASPOINT place = time_({measure, tempo.position});
        tempo.position = place.odu;
        tempo.InsertTempoDef(place.measure);
    }
}

// They change at barlines only. The notes around them stay what they are.
void MovedBarlines::move_keys(int16_t staff) const {
    uint16_t key = StoredKey(staff, first_);
    std::vector keys(time_.to.spans().size(), key);
    for (int16_t measure = first_; measure <= last_; ++measure)
        if (const uint16_t before = std::exchange(key, StoredKey(staff, measure)); key != before)
            std::fill(keys.begin() + start_of(measure) - first_, keys.end(), key);
    for (int16_t measure = first_; measure <= last(); ++measure)
        StoreKeyAndHoldPitches(staff, measure, keys[size_t(measure - first_)]);
}

bool MovedBarlines::rename(STAFFSTYLE_ASSIGN_LIST& styles) const {
    bool is_changed = false;
    for (STAFFSTYLE_ASSIGN_REC& record : styles) {
        const MEASRANGE before = record.assignment.range;
        const bool by_measures = STAFFSTYLE(record.assignment.style).IsFullMeasureStyle();
        auto [start, end] = before;
        if (time_.from.holds(start))
            start = by_measures ? MEASPOINT(start_of(start.measure), start.odu) : time_(start);
        if (time_.from.holds(end)) {
            const ODU behind = time_.from.time_of({end.measure, end.odu + 1});
            if (by_measures)
                end.measure = end_of(end.measure);
            else if (behind == time_.from.length())
                end = {last(), kMeasureEnd};
            else
                end = time_.to.range(0, behind).end;
        }
        record.assignment.range = MEASRANGE(start, end);
        is_changed |= MEASRANGE(start, end) != before;
    }
    return is_changed;
}

void MovedBarlines::move_audio_clips() const {
    std::vector<AudioClipOduAttacher::Key> keys;
    for (AudioClipOduAttacher::Key key; AudioClipOduAttacher::Sweep(key);)
        if (first_ <= key.measure && key.measure <= last_) keys.push_back(key);
    for (; !keys.empty(); keys.pop_back()) {
        AudioClipOduAttacher::Key key = keys.back();
        AudioClipOduAttacher clip;
        clip.LoadAudioClipOduAttacher(key);
        const MEASPOINT place = time_(clip.GetAttachmentMeasPoint());
        clip.SetAttachmentMeasPoint(place);
        if (std::exchange(key.measure, place.measure) != place.measure) key.inci = -1;
        clip.SaveAudioClipOduAttacher(key);
    }
}

void MovedBarlines::move_number_regions() const {
    for (int16_t index = -1; MeasNumbRegion::Sweep(index);) {
        MeasNumbRegion region(index);
        region.startMeas = renamed(region.startMeas);
        region.endMeas = renamed(region.endMeas);
        region.SaveMeasNumbRegion(index);
    }
}
