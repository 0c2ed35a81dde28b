#include "engine/score/measures/own_key_and_metre.h"

#include <algorithm>

#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/utility/files/byte_order.h"

namespace {

// Switching an option on changes nothing that is seen or heard: the staff starts with the measure's values.
bool follow_key_option(FLOATS& floats, bool own, const MeasSpecData& measure) {
    if (own == ((floats.flags & kHasOwnKey) != 0)) return false;
    set_bits(floats.flags, kHasOwnKey, own);
    floats.key = own ? measure.key : uint16_t(0);
    return true;
}

bool follow_metre_option(FLOATS& floats, bool own, const MSPEC& measure) {
    if (own == ((floats.flags & kHasOwnMetre) != 0)) return false;
    floats.DeleteTimeSig();
    floats.DeleteDispTimeSig();
    floats.flags &= kHasOwnKey;
    floats.beats = floats.beatDur = 0;
    if (!own) return true;
    floats.flags |= kHasOwnMetre;
    TIMESIG copy, shown;
    copy.DeepCopyTimeSig(measure.GetTimeSig());
    floats.SetTimeSig(copy);
    if (!(measure.flags3 & kShowsOtherMetre)) return true;
    floats.flags |= kShowsOtherOwnMetre;
    measure.GetDispTimeSig(shown);
    copy.DeepCopyTimeSig(shown);
    floats.SetDispTimeSig(copy);
    return true;
}

}  // namespace

bool FLOATS::Load(int16_t staff, int16_t measure) {
    if (LoadArrayFromDetails(kOwnKeyAndMetreTag, uint16_t(staff), uint16_t(measure), 0, this, sizeof *this) ==
        sizeof *this)
        return true;
    *this = FLOATS();
    return false;
}

void FLOATS::Save(int16_t staff, int16_t measure) const {
    SaveArrayToDetails(kOwnKeyAndMetreTag, uint16_t(staff), uint16_t(measure), 0, this, sizeof *this);
}

bool FLOATS::Exist(int16_t staff, int16_t measure) {
    return ExistDetail(kOwnKeyAndMetreTag, uint16_t(staff), uint16_t(measure), 1);
}

bool FLOATS::Delete(int16_t staff, int16_t measure) {
    FLOATS old;
    if (!old.Load(staff, measure)) return false;
    old.DeleteTimeSig();
    old.DeleteDispTimeSig();
    return DeleteDetailsMultiple(kOwnKeyAndMetreTag, uint16_t(staff), uint16_t(measure));
}

void FLOATS::GetTimeSig(TIMESIG& out) const {
    out.SetTimeSig(int16_t(beats), int16_t(beatDur), flags & kMetreCompositeBeats,
                   flags & kMetreCompositeDurations);
    out.SetAbbrv();
}

void FLOATS::SetTimeSig(const TIMESIG& metre) {
    constexpr uint16_t kMetreFlags = kMetreComposite | kMetreAbbreviated;
    beats = metre.beats;
    beatDur = metre.beatDur;
    flags = uint16_t((flags & ~kMetreFlags) | (metre.flags & kMetreFlags));
}

void FLOATS::DeleteTimeSig() {
    TIMESIG metre;
    GetTimeSig(metre);
    metre.DeleteTimeSig();
    SetTimeSig(metre);
}

void FLOATS::GetDispTimeSig(TIMESIG& out) const {
    if (!(flags & kShowsOtherOwnMetre)) return GetTimeSig(out);
    out.beats = dispBeats;
    out.beatDur = dispBeatDur;
    out.flags = dispFlags;
}

void FLOATS::SetDispTimeSig(const TIMESIG& metre) {
    dispBeats = metre.beats;
    dispBeatDur = metre.beatDur;
    dispFlags = metre.flags;
}

void FLOATS::DeleteDispTimeSig() {
    if (flags & kShowsOtherOwnMetre) {
        TIMESIG metre;
        GetDispTimeSig(metre);
        metre.DeleteTimeSig();
    }
    dispBeats = dispBeatDur = dispFlags = 0;
}

void FLOATS::ReverseBytes() { reverse_words(*this); }

void UpdateFloatKeyAndTimeRecords(int16_t staff, int16_t first, int16_t last) {
    STAFFSPEC definition;
    for (int16_t i = std::max<int16_t>(first, 1); i <= std::min(last, CountMeasures()); ++i) {
        if (!definition.LoadStaffSpec(staff, i, 0)) return;
        const bool own_key = definition.has(kStaffHasOwnKey), own_metre = definition.has(kStaffHasOwnMetre);
        if (!own_key && !own_metre) {
            FLOATS::Delete(staff, i);
            continue;
        }
        FLOATS floats;
        floats.Load(staff, i);
        const MSPEC measure(i);
        const bool changed = follow_key_option(floats, own_key, measure);
        if (follow_metre_option(floats, own_metre, measure) || changed) floats.Save(staff, i);
    }
}
