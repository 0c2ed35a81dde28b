#include "engine/score/own_key_and_metre.h"

#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/score/time_signature.h"
#include "engine/store/arrays.h"
#include "engine/store/details.h"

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
