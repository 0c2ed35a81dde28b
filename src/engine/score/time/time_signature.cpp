#include "engine/score/time/time_signature.h"

#include <algorithm>
#include <bit>
#include <vector>

#include "engine/records/far_limits.h"
#include "engine/records/rounding.h"
#include "engine/score/entries/durations.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/composite_metre.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int32_t kUnitsPerMinute = 60 * 1000;  // of real time
constexpr int32_t kMostBeats = 4096;

// The note value under the line of a plain metre.
ODU written_unit(ODU beat) { return std::min(ODU(1 << std::countr_zero(uint32_t(beat.value))), kWholeNote); }

// A plain metre has equal beats; any other one is worked out from its lists.
struct Beats {
    int32_t count = 0;
    ODU duration;
    std::vector<MetreBeat> list;
    bool make_sense;

    explicit Beats(const TIMESIG& metre) {
        if (metre.IsComposite()) ExpandBeats(metre, list);
        count = metre.IsComposite() ? int32_t(list.size()) : metre.beats;
        duration = ODU(metre.beatDur);
        int64_t total = list.empty() ? int64_t(count) * duration.value : 0;
        for (const MetreBeat& beat : list) total += beat.duration.value;
        make_sense = count <= kMostBeats && total > 0 && total <= kLongestMeasure.value;
        // Two beats of 63,060 would be written as 31,530 over 1024.
        if (make_sense && list.empty()) make_sense = total / written_unit(duration).value <= kMostBeats;
        if (!make_sense) list.clear(), count = 4, duration = kQuarterNote;
    }
    ODU operator[](int32_t beat) const { return list.empty() ? duration : list[beat].duration; }
    ODU start(int32_t beat) const {
        beat = std::clamp(beat, 0, count);
        if (list.empty()) return duration * beat;
        ODU start;
        for (int32_t i = 0; i < beat; ++i) start += list[i].duration;
        return start;
    }
};

struct StandardMetre {
    uint16_t beats;
    uint16_t duration;
    uint16_t flags = 0;
    uint8_t groups[4] = {};  // eighths of each beat
    uint16_t shown_beats = 0, shown_duration = 0, shown_flags = 0;
};
constexpr StandardMetre kStandardMetres[] = {
    {2, 2048},
    {2, 1024},
    {2, 2048, kMetreAbbreviated},
    {3, 1024},
    {4, 1024},
    {4, 1024, kMetreAbbreviated},
    {5, 1024},
    {1, 1536},
    {0, 512, kMetreCompositeBeats, {2, 3}, 5, 512},
    {0, 512, kMetreCompositeBeats, {3, 2}, 5, 512},
    {2, 1536},
    {0, 512, kMetreCompositeBeats, {2, 2, 3}, 7, 512},
    {0, 512, kMetreCompositeBeats, {3, 2, 2}, 7, 512},
    {3, 1536},
    {4, 1536},
    {4, 1024, 0, {}, 2, 2048},
    {4, 1024, 0, {}, 2, 2048, kMetreAbbreviated},
};

const StandardMetre* standard_metre(StdTimeSigType kind) {
    const auto index = size_t(kind);
    return index < std::size(kStandardMetres) ? &kStandardMetres[index] : nullptr;
}

}  // namespace

TIMESIG TIMESIG::of(int beats, ODU beat) {
    TIMESIG metre;
    metre.beats = uint16_t(beats);
    metre.beatDur = uint16_t(beat.value);
    return metre;
}

bool TIMESIG::SetTimeSig(int16_t staff, int16_t measure, const MeasSpecData* record,
                         const STAFFSPEC* definition) {
    *this = TIMESIG();
    MSPEC own;
    if (record)
        own = MSPEC(measure, *record);
    else if (!own.LoadMSPEC(std::min(measure, CountMeasures())))
        return false;
    if (staff && staff != kTapTempoStaff) {
        STAFFSPEC loaded;
        if (!definition) loaded.LoadStaffSpec(staff, measure, 0), definition = &loaded;
        FLOATS floats;
        if (definition->has(kStaffHasOwnMetre) && floats.Load(staff, measure) &&
            floats.flags & kHasOwnMetre) {
            floats.GetTimeSig(*this);
            return true;
        }
    }
    own.GetTimeSig(*this);
    return true;
}

void TIMESIG::SetTimeSig(StdTimeSigType kind) {
    const StandardMetre* metre = standard_metre(kind);
    if (!metre) return;
    uint16_t list = metre->beats;
    if (metre->groups[0]) {
        COMPTIMESIG beats;
        for (int16_t i = 0; i < 4 && metre->groups[i]; ++i) beats.AddUpper(0, i, {metre->groups[i], 0, 0});
        list = TIMEUPPER::GetNewCmper();
        if (!list) return;
        beats.SaveUpper(list);
    }
    beats = list;
    beatDur = metre->duration;
    flags = metre->flags;
}

void TIMESIG::SetDispTimeSig(StdTimeSigType kind) {
    const StandardMetre* metre = standard_metre(kind);
    if (!metre) return;
    const bool other = metre->shown_beats;
    beats = other ? metre->shown_beats : metre->beats;
    beatDur = other ? metre->shown_duration : metre->duration;
    flags = other ? metre->shown_flags : metre->flags;
}

void TIMESIG::SetTimeSig(int16_t new_beats, int16_t duration, bool composite_beats,
                         bool composite_durations) {
    beats = uint16_t(new_beats);
    beatDur = uint16_t(duration);
    flags = uint16_t((composite_beats ? kMetreCompositeBeats : 0) |
                     (composite_durations ? kMetreCompositeDurations : 0));
}

bool TIMESIG::IsCompound() const {
    const Beats beats(*this);
    for (int32_t i = 0; i < (beats.list.empty() ? 1 : beats.count); ++i)
        if (CountDots(beats[i]) > 0) return true;
    return false;
}

bool TIMESIG::MakesSense() const { return Beats(*this).make_sense; }

ODU TIMESIG::CalcTotalDuration() const {
    const Beats beats(*this);
    return beats.start(beats.count);
}

int16_t TIMESIG::CountBeats() const { return int16_t(Beats(*this).count); }

ODU TIMESIG::GetBeatDuration(int16_t beat) const {
    const Beats beats(*this);
    return beats[std::clamp<int32_t>(beat, 0, beats.count - 1)];
}

ODU TIMESIG::GetBeatStart(int16_t beat) const { return Beats(*this).start(beat); }

int16_t TIMESIG::FindBeat(ODU position) const {
    if (position < 0) return 0;
    const Beats beats(*this);
    if (beats.list.empty()) return int16_t(std::min<int32_t>(position / beats.duration, beats.count));
    int32_t beat = 0;
    for (ODU end = beats[0]; end <= position; end += beats[beat])
        if (++beat == beats.count) break;
    return int16_t(beat);
}

int16_t TIMESIG::CountBeatDivisions(int16_t beat) const {
    const Beats beats(*this);
    return beats.list.empty() ? 1 : beats.list[std::clamp<int32_t>(beat, 0, beats.count - 1)].divisions;
}

ODU TIMESIG::GetBeatDivisionStart(int16_t beat, int16_t division, int16_t count) const {
    const Beats beats(*this);
    const int32_t at = std::clamp<int32_t>(beat, 0, beats.count - 1);
    if (division >= count) return beats[at];
    const ODU unit = beats.list.empty() ? beats.duration : beats.list[at].unit;
    return std::min(unit * std::max<int16_t>(division, 0), beats[at]);
}

int16_t TIMESIG::FindBeatDivision(int16_t beat, ODU offset) const {
    const int16_t count = CountBeatDivisions(beat);
    int16_t division = 0;
    while (division + 1 < count && GetBeatDivisionStart(beat, int16_t(division + 1), count) <= offset)
        ++division;
    return division;
}

bool TIMESIG::GetNormalTimeSigValues(int16_t& numerator, int16_t& denominator) const {
    if (IsComposite()) return false;
    const Beats beats(*this);
    const ODU unit = written_unit(beats.duration);
    numerator = int16_t(beats.duration * beats.count / unit);
    denominator = int16_t(kWholeNote / unit);
    return true;
}

void TIMESIG::SetAbbrv() {
    const bool common = beats == 4 && beatDur == 1024 && gTimeSigDoAbrvCommon;
    const bool cut = beats == 2 && beatDur == 2048 && gTimeSigDoAbrvCut;
    set_bits(flags, kMetreAbbreviated, !IsComposite() && (common || cut));
}

void TIMESIG::DeepCopyTimeSig(const TIMESIG& other) {
    TIMESIG copy = other;
    COMPTIMESIG lists;
    if (other.flags & kMetreCompositeBeats && lists.LoadUpper(other.beats)) {
        copy.beats = TIMEUPPER::GetNewCmper();
        if (!copy.beats) return;
        lists.SaveUpper(copy.beats);
    }
    if (other.flags & kMetreCompositeDurations && lists.LoadLower(other.beatDur)) {
        copy.beatDur = TIMELOWER::GetNewCmper();
        if (!copy.beatDur) {
            if (copy.beats != other.beats) TIMEUPPER::Delete(copy.beats);
            return;
        }
        lists.SaveLower(copy.beatDur);
    }
    *this = copy;
}

void TIMESIG::DeleteTimeSig() {
    if (flags & kMetreCompositeBeats) TIMEUPPER::Delete(beats);
    if (flags & kMetreCompositeDurations) TIMELOWER::Delete(beatDur);
    *this = TIMESIG();
}

int32_t TIMESIG::BPMValueToRTURatio(int32_t value) const {
    const double ratio = double(value) / 100 * GetBeatDuration(0).value * 65536 / kUnitsPerMinute;
    return std::max(rounded(ratio), 1);
}
int32_t TIMESIG::BPMToRTURatio(int16_t bpm) const { return BPMValueToRTURatio(bpm * 100); }
int32_t TIMESIG::RTURatioToBPMValue(int32_t ratio) const {
    const double value = double(ratio) / 65536 * kUnitsPerMinute * 100 / GetBeatDuration(0).value;
    return std::max(rounded(value), 1);
}

bool operator==(const TIMESIG& a, const TIMESIG& b) {
    if ((a.flags ^ b.flags) & kMetreComposite) return false;
    COMPTIMESIG lists_a, lists_b;
    if (a.flags & kMetreCompositeBeats)
        lists_a.LoadUpper(a.beats), lists_b.LoadUpper(b.beats);
    else if (a.beats != b.beats)
        return false;
    if (a.flags & kMetreCompositeDurations)
        lists_a.LoadLower(a.beatDur), lists_b.LoadLower(b.beatDur);
    else if (a.beatDur != b.beatDur)
        return false;
    return lists_a == lists_b;
}

bool TIMESIG::LooksLike(const TIMESIG& other) const {
    return *this == other && !((flags ^ other.flags) & kMetreAbbreviated);
}
