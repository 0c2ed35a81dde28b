#include "engine/playback/time/repeat_order.h"

#include <algorithm>

#include "engine/score/measures/measure.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int16_t kMostSilentPasses = 100;

}  // namespace

bool RepeatPlayRecord::FindMultiPass(int16_t pass) const { return std::ranges::count(passList, pass) > 0; }

// ---- The map

void RepeatPlayManagerClass::Init(bool audible) {
    most_passes_ = uRepeatMaxPasses > 0 ? uRepeatMaxPasses : audible ? int16_t() : kMostSilentPasses;
    LoadRepeatMap();
    UpdateGraphicRepeatTargets();
    visits_.clear();
}

void RepeatPlayManagerClass::LoadRepeatMap() {
    records_.clear();
    MSPEC record;
    for (int16_t measure = 1; record.LoadMSPEC(measure); ++measure) {
        if (record.HasForwardRepeatBar()) records_[{measure, kForwardRepeatRecord}];
        if (RepeatEndingStart ending; record.flags2 & kHasEnding && ending.LoadRepeatEndingStart(measure))
            records_[{measure, kEndingRecord}] = {ending.repFlags, 0, ending.nextEnd, 0,
                                                  RepeatEndingStart::LoadPasses(measure)};
        if (RepeatBack back; record.HasBackwardRepeatBar() && back.LoadRepeatBack(measure))
            records_[{measure, kBackwardRepeatRecord}] = {back.repFlags, back.passNum, back.target, 0, {}};
        TextRepeatAssign text;
        for (int16_t i = 0; record.flags2 & kHasTextRepeats && text.LoadTextRepeatAssign(measure, i); ++i)
            records_[{measure, kTextRepeatRecord, i}] = {
                text.repFlags, text.passNum, text.target, text.defNum,
                text.MultiplePasses() ? TextRepeatDef::LoadPasses(text.defNum) : std::vector<int16_t>()};
    }
}

void RepeatPlayManagerClass::UpdateGraphicRepeatTargets() {
    int16_t section = 1;
    std::vector<RepeatPlayRecord*> open_endings;
    for (auto& [key, record] : records_) {
        const bool automatic = record.action() == kRepeatAutomatic;
        if (key.kind == kForwardRepeatRecord) {
            section = key.measure;
            open_endings.clear();
        } else if (key.kind == kEndingRecord && automatic) {
            record.target = 0;
            open_endings.push_back(&record);
        } else if (key.kind == kBackwardRepeatRecord) {
            if (automatic) record.target = section;
            for (RepeatPlayRecord* ending : open_endings) ending->target = int16_t(key.measure + 1);
            open_endings.clear();
        }
    }
}

RepeatPlayRecord* RepeatPlayManagerClass::FindRepeatPlayRecord(const RepeatPlayKey& key) {
    const auto found = records_.find(key);
    return found == records_.end() ? nullptr : &found->second;
}

int16_t RepeatPlayManagerClass::FindRepeatMark(int16_t number) const {
    for (const auto& [key, record] : records_)
        if (key.kind == kTextRepeatRecord && record.textNumber == number) return key.measure;
    return 0;
}

// ---- Counting

int16_t RepeatPlayManagerClass::count_pass(RepeatPlayRecord& record) const {
    record.passCount = saturated<int16_t>(record.passCount + 1);
    record.totalPasses = saturated<int16_t>(record.totalPasses + 1);
    return most_passes_ && record.totalPasses >= most_passes_ ? int16_t(-1) : record.passCount;
}

int16_t RepeatPlayManagerClass::visit(int16_t measure, int change) {
    if (measure < 0) return int16_t(change);
    if (size_t(measure) >= visits_.size()) visits_.resize(size_t(measure) + 1);
    int16_t& visits = visits_[size_t(measure)];
    return visits = saturated<int16_t>(visits + change);
}

int16_t RepeatPlayManagerClass::passes_of(int16_t measure) const {
    return size_t(measure) < visits_.size() ? visits_[size_t(measure)] : int16_t();
}

// ---- Walking

// Leaving one measure. What has an answer decides where to go: 0 is the end.
struct RepeatPlayManagerClass::Step {
    using Answer = std::optional<int>;

    RepeatPlayManagerClass& order;
    int16_t measure;
    bool stopped = false;

    int next() {
        Answer jump = backward_repeat();
        if (stopped) return DoPlaybackRepeats ? measure + 1 : 0;
        for (int16_t inci = 0; auto* text = order.FindRepeatPlayRecord({measure, kTextRepeatRecord, inci});
             ++inci) {
            if (text->action() == kRepeatDoesNothing) continue;
            const Answer acts = jump ? (count(*text), jump) : text_repeat(*text);
            if (stopped) return 0;
            jump = acts;
        }
        if (jump) return *jump;
        return MSPEC::Exist(int16_t(measure + 1)) ? enter(measure + 1) : 0;
    }

    int16_t count(RepeatPlayRecord& record) {
        const int16_t pass = order.count_pass(record);
        stopped |= pass < 0;
        return pass;
    }

    static void reset_on_action(RepeatPlayRecord& record) {
        if (record.flags & kRepeatResets) record.passCount = 0;
    }

    static int target_from(const RepeatPlayRecord& record, int here) {
        return record.action() == kRepeatByMeasures ? here + record.target : record.target;
    }

    int jump_of(const RepeatPlayRecord& record) const {
        if (record.action() == kRepeatStops && DoPlaybackRepeats) return 0;
        const int target = target_from(record, measure);
        return target ? std::max(target, 0) : measure + 1;
    }

    // Counts the pass, and answers whether the element acts on it.
    bool acts(RepeatPlayRecord& record, bool by_list) {
        if (!DoPlaybackRepeats) return record.flags & kRepeatAlways && count(record) > 0;
        const int16_t pass = count(record);
        switch (repeat_trigger(record.flags)) {
            case kRepeatEveryTime:
                return true;
            case kRepeatOnPass: {
                const bool listed = by_list && record.action() != kRepeatStops && record.FindMultiPass(pass);
                if (pass != record.passNum && !listed) return false;
                reset_on_action(record);
                return true;
            }
            case kRepeatUntilPass:
                if (by_list ? !record.FindMultiPass(pass) : pass < record.passNum) return true;
                reset_on_action(record);
                return false;
            default:
                return false;
        }
    }

    Answer backward_repeat() {
        RepeatPlayRecord* back = order.FindRepeatPlayRecord({measure, kBackwardRepeatRecord});
        return back && acts(*back, false) ? Answer(jump_of(*back)) : Answer();
    }

    Answer text_repeat(RepeatPlayRecord& text) {
        if (!acts(text, text.flags & kRepeatOnPasses)) return {};
        if (text.action() != kRepeatToText) return jump_of(text);
        const int16_t mark = order.FindRepeatMark(text.target);
        return mark ? Answer(mark) : Answer();
    }

    RepeatPlayRecord* ending_at(int at) {
        return at <= kMostMeasures ? order.FindRepeatPlayRecord({int16_t(at), kEndingRecord}) : nullptr;
    }

    // Goes on to a measure, or past it when it starts an ending for other passes.
    int enter(int at) {
        RepeatPlayRecord* ending = ending_at(at);
        if (!ending) return at;
        if (!DoPlaybackRepeats)
            return !acts(*ending, false) && !stopped ? at : stopped ? 0 : target_from(*ending, at);
        const int16_t pass = count(*ending);
        // Endings can lead to one another in a circle.
        for (size_t tried = 0; !stopped && !ending->FindMultiPass(pass);
             stopped |= ++tried > order.records_.size()) {
            const int following = target_from(*ending, at);
            if (following <= 0) return ending->action() == kRepeatStops ? 0 : at;
            at = following;
            if (!(ending = ending_at(at))) return at;
            count(*ending);
        }
        if (stopped) return 0;
        ending->passCount = pass;
        return ending->action() == kRepeatStops ? 0 : at;
    }
};

int16_t RepeatPlayManagerClass::NextPlayMeasure(int16_t measure, int16_t& pass, bool* stopped) {
    if (visits_.empty()) IncrementMeasurePass(measure);
    Step step{*this, measure};
    const auto next = int16_t(std::clamp<int>(step.next(), 0, kToTheEnd));
    if (stopped) *stopped = step.stopped;
    if (next) pass = IncrementMeasurePass(next);
    return next;
}

void RepeatPlayManagerClass::Chase(MEASPOINT point, int pass, bool decrement) {
    if (pass <= 0 || (pass == 1 && point.measure == 1)) return;
    int16_t measure = 1, its_pass;
    for (int32_t walked = 0, met = point.measure == 1; met < pass; met += measure == point.measure) {
        measure = NextPlayMeasure(measure, its_pass);
        if (!MSPEC::Exist(measure) || ++walked > kMostMeasuresWalked) return;
    }
    if (decrement) DecrementMeasurePass(point.measure);
}
