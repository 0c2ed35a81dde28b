#include "engine/score/measures/measure.h"

#include <algorithm>

#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/time/composite_metre.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/document_store.h"
#include "engine/store/notices.h"
#include "engine/store/tables/arrays.h"
#include "engine/utility/asks.h"

namespace {

const MeasureList* seen() {
    const eDocRec* store = FindCurrentStore();
    return store ? &store->measures : nullptr;
}
MeasureList* changed() {
    eDocRec* store = MakeCurrentStore();
    return store ? &store->measures : nullptr;
}

constexpr uint16_t kRepeatBars = kBackwardRepeat | kForwardRepeat;

bool is_heavy(int code) { return code == kDoubleBarline || code == kThickBarline || code == kFinalBarline; }

}  // namespace

bool MSPEC::LoadMSPEC(int16_t number) {
    const MeasureList* measures = seen();
    const bool found = measures && measures->load(number, *this);
    if (!found) ResetToDefault();
    measure = found ? number : int16_t(0);
    return found;
}

bool MSPEC::SaveMSPEC() const {
    MSPEC before;
    if (!before.LoadMSPEC(measure)) return false;
    const bool repeats = (flags2 ^ before.flags2) & kRepeatBars;
    const bool metre = GetTimeSig() != before.GetTimeSig();
    changed()->save(measure, *this);
    if (repeats || metre) notices::times_changed(repeats);
    return true;
}

int16_t MSPEC::CreateMSPEC() {
    const int16_t number = int16_t(CountMeasures() + 1);
    measure = InsertMSPEC(number) ? number : int16_t(0);
    return measure;
}

bool MSPEC::InsertMSPEC(int16_t before) const {
    MeasureList* measures = changed();
    if (!measures || before < 1 || before > kMostMeasures || measures->count() >= kMostMeasures) return false;
    const LoggedChange change(MakeCurrentStore()->history);
    if (before <= measures->count()) MoveRegionsForInsert(before);
    do {
        if (!measures->insert(std::min<int16_t>(before, measures->count() + 1), *this)) return false;
    } while (measures->count() < before);
    notices::times_changed(true);
    return true;
}

bool MSPEC::Exist(int16_t measure) { return measure >= 1 && measure <= CountMeasures(); }

int16_t MSPEC::CountMeasures() {
    const MeasureList* measures = seen();
    return measures ? measures->count() : int16_t(0);
}

bool MSPEC::Delete(int16_t measure) {
    MSPEC old;
    if (!old.LoadMSPEC(measure)) return false;
    const LoggedChange change(MakeCurrentStore()->history);
    old.DeleteTimeSig();
    old.DeleteDispTimeSig();
    changed()->erase(measure);
    MoveRegionsForDelete(measure);
    notices::times_changed(true);
    return true;
}

bool MSPEC::Copy(int16_t from, int16_t to) {
    MSPEC source;
    if (from == to || to < 1 || !source.LoadMSPEC(from)) return false;
    const LoggedChange change(MakeCurrentStore()->history);
    MSPEC old;
    if (old.LoadMSPEC(to)) {
        old.DeleteTimeSig();
        old.DeleteDispTimeSig();
    } else if (!MSPEC().InsertMSPEC(to)) {
        return false;
    }
    changed()->copy(from, to);
    // The lists of composite metres have one owner each.
    MSPEC copy(to);
    copy.DeepCopy(source);
    copy.SaveMSPEC();
    return true;
}

bool MSPEC::MeasureHasBackRepeatAndEnding(int16_t measure) {
    const MSPEC record(measure);
    return record.measure && (record.flags2 & kBackwardRepeat) && (record.flags2 & kHasEnding);
}
bool MeasureHasBRepBar(int16_t measure) { return MSPEC::MeasureHasBackRepeatAndEnding(measure); }

void MSPEC::ResetToDefault() {
    static_cast<MeasSpecData&>(*this) = MeasSpecData();
    width = 600;
    SetTimeSig(GetDefaultTimeSig());
    set_positioning(kPositionNew);
    set_field<4, 4>(flags2, kNormalBarline);
}

void MSPEC::DeepCopy(const MeasSpecData& source) {
    const MSPEC from(0, source);
    static_cast<MeasSpecData&>(*this) = source;
    TIMESIG copy;
    copy.DeepCopyTimeSig(from.GetTimeSig());
    SetTimeSig(copy);
    TIMESIG shown;
    from.GetDispTimeSig(shown);
    copy.DeepCopyTimeSig(shown);
    SetDispTimeSig(copy);
}

TIMESIG MSPEC::GetTimeSig() const {
    TIMESIG metre;
    GetTimeSig(metre);
    return metre;
}

void MSPEC::GetTimeSig(TIMESIG& out) const {
    out.SetTimeSig(int16_t(beats), int16_t(beatDur), flags1 & kCompositeBeats, flags1 & kCompositeDurations);
    out.SetAbbrv();
}

void MSPEC::SetTimeSig(const TIMESIG& metre) {
    beats = metre.beats;
    beatDur = metre.beatDur;
    set_bits(flags1, kCompositeBeats, (metre.flags & kMetreCompositeBeats) != 0);
    set_bits(flags1, kCompositeDurations, (metre.flags & kMetreCompositeDurations) != 0);
}

void MSPEC::DeleteTimeSig() {
    TIMESIG metre = GetTimeSig();
    metre.DeleteTimeSig();
    SetTimeSig(metre);
}

void MSPEC::GetDispTimeSig(TIMESIG& out) const {
    out.SetTimeSig(int16_t(dispBeats), int16_t(dispBeatDur), flags3 & kShownCompositeBeats,
                   flags3 & kShownCompositeDurations);
    set_bits(out.flags, kMetreAbbreviated, (flags3 & kShownMetreAbbreviated) != 0);
}

void MSPEC::SetDispTimeSig(const TIMESIG& metre) {
    dispBeats = metre.beats;
    dispBeatDur = metre.beatDur;
    set_bits(flags3, kShownCompositeBeats, (metre.flags & kMetreCompositeBeats) != 0);
    set_bits(flags3, kShownCompositeDurations, (metre.flags & kMetreCompositeDurations) != 0);
    set_bits(flags3, kShownMetreAbbreviated, (metre.flags & kMetreAbbreviated) != 0);
}

void MSPEC::DeleteDispTimeSig() {
    TIMESIG metre;
    GetDispTimeSig(metre);
    metre.DeleteTimeSig();
    metre.beats = metre.beatDur = 0;
    SetDispTimeSig(metre);
}

TIMESIG MSPEC::GetShownTimeSig() const {
    TIMESIG metre;
    GetDispTimeSig(metre);
    return flags3 & kShowsOtherMetre && metre.MakesSense() ? metre : GetTimeSig();
}

ODU MSPEC::GetMeasureDuration(bool pickup) const {
    const ODU duration = GetTimeSig().CalcTotalDuration();
    return pickup ? duration - GetMeasureStart(measure) : duration;
}

void MSPEC::SetHasForwardRepeatBar(bool on) {
    if (HasForwardRepeatBar() == on) return;
    set_bits(flags2, kForwardRepeat, on);
    notices::times_changed(true);
}

void MSPEC::SetHasBackwardRepeatBar(bool on) {
    if (HasBackwardRepeatBar() == on) return;
    set_bits(flags2, kBackwardRepeat, on);
    SyncClosingFlags();
    notices::times_changed(true);
}

Barline MSPEC::GetBarline(bool left) const {
    const int code = get_field<4, 4>(left ? flags3 : flags2);
    if (code <= kFinalBarline || (left && code == kDocumentBarline)) return Barline(code);
    return code == kCustomBarline && (left ? leftBarShape : barShape) ? kCustomBarline : kNormalBarline;
}

void MSPEC::SetBarline(bool left, Barline kind, uint16_t shape) {
    set_field<4, 4>(left ? flags3 : flags2, kind);
    (left ? leftBarShape : barShape) = kind == kCustomBarline ? shape : uint16_t(0);
    SyncClosingFlags();
}

void MSPEC::SyncClosingFlags() {
    const bool heavy = is_heavy(get_field<4, 4>(flags2));
    set_bits(flags1, kHeavyBarline, heavy);
    set_bits(flags2, kBreaksMeasureRest, heavy);
    set_bits(flags1, kClosingBarline, heavy || HasBackwardRepeatBar());
}

std::vector<ODU> LoadSplitPoints(int16_t measure) {
    std::vector<ODU> points;
    const MSPEC record(measure);
    if (!(record.flags1 & kHasSplitPoints)) return points;
    const ODU end = record.GetMeasureDuration();
    for (const int16_t point : LoadTwobyteList(kSplitPointsTag, uint16_t(measure), 0, 4096))
        if (const ODU time{uint16_t(point)}; time < end) points.push_back(time);
    return points;
}

ODU measure_beat_start(int16_t measure, int16_t beat) {
    std::vector<MetreBeat> beats;
    ExpandBeats(MSPEC(measure).GetTimeSig(), beats);
    ODU start;
    for (size_t i = 0; i < beats.size() && int(i) < beat; ++i) start += beats[i].duration;
    return start;
}
