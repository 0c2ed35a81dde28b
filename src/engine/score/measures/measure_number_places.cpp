#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"

namespace {

constexpr int16_t kIncis = 3;  // that a place takes

constexpr LinkedFields kLinkedFieldsOfMeasureNumberPlaces[] = {
    {offsetof(MeasNumbIndivPos, xLeft), offsetof(MeasNumbIndivPos, xRight), 1},
    {offsetof(MeasNumbIndivPos, flags), offsetof(MeasNumbIndivPos, flags), 2, kLinkHiddenFlags,
     kNumberShowMask},
    {offsetof(MeasNumbIndivPos, flags), offsetof(MeasNumbIndivPos, flags), 3, kLinkAll,
     kNumberHasOwnEnclosure},
    {offsetof(MeasNumbIndivPos, enclosure), sizeof(MeasNumbIndivPos) - sizeof(int16_t), 3, kLinkAll},
};
eDetailKey key_of(int16_t staff, int16_t measure, int16_t index) {
    return {kMeasureNumberPositionTag, uint16_t(staff), uint16_t(measure), int16_t(index * kIncis)};
}

int16_t count_places(int16_t staff, int16_t measure) {
    return int16_t(CountDetailIncis(kMeasureNumberPositionTag, uint16_t(staff), uint16_t(measure)) / kIncis);
}

bool load(int16_t staff, int16_t measure, int16_t index, MeasNumbIndivPos& out) {
    return LoadArrayFromDetails(kMeasureNumberPositionTag, uint16_t(staff), uint16_t(measure),
                                int16_t(index * kIncis), &out, sizeof out) == sizeof out;
}
void save(int16_t staff, int16_t measure, int16_t index, const MeasNumbIndivPos& place) {
    SaveArrayToDetails(kMeasureNumberPositionTag, uint16_t(staff), uint16_t(measure), int16_t(index * kIncis),
                       &place, sizeof place, false);
}

// The measure tells whether it has any places.
void mark_measure(int16_t measure) {
    MSPEC record;
    if (!record.LoadMSPEC(measure)) return;
    int16_t staff = 0, index = -1;
    const bool any = MeasNumbIndivPos::SweepMeasure(measure, staff, index);
    if (any == ((record.flags1 & kHasNumberPositions) != 0)) return;
    set_bits(record.flags1, kHasNumberPositions, any);
    record.SaveMSPEC();
}

bool sweep(uint16_t of_staff, uint16_t of_measure, int16_t& staff, int16_t& measure, int16_t& index) {
    eDetailKey key{kMeasureNumberPositionTag, uint16_t(staff), uint16_t(measure),
                   int16_t((index + 1) * kIncis - 1)};
    if (!key.SweepDetails(kMeasureNumberPositionTag, of_staff, of_measure)) return false;
    staff = int16_t(key.cmper1);
    measure = int16_t(key.cmper2);
    index = int16_t(key.inci / kIncis);
    return true;
}

}  // namespace

int16_t MeasNumbIndivPos::LoadMeasNumbIndivPosForRegion(int16_t staff, int16_t measure, uint16_t region) {
    for (int16_t i = 0; load(staff, measure, i, *this); ++i)
        if (regionID == region) return i;
    *this = {};
    regionID = region;
    return -1;
}

int16_t MeasNumbIndivPos::CreateMeasNumbIndivPos(int16_t staff, int16_t measure) const {
    const int16_t index = count_places(staff, measure);
    save(staff, measure, index, *this);
    mark_measure(measure);
    return index;
}

bool MeasNumbIndivPos::SaveMeasNumbIndivPosForRegion(int16_t staff, int16_t measure, uint16_t region,
                                                     bool force, LINK_ITEMS_TYPE items) {
    if (staff <= 0 || measure <= 0) return false;
    regionID = region;
    MeasNumbIndivPos stored;
    int16_t index = stored.LoadMeasNumbIndivPosForRegion(staff, measure, region);
    // What a part places for the first time stands in the score as it did before.
    if (index < 0) index = stored.CreateMeasNumbIndivPos(staff, measure);
    UnlinkChangedFields(key_of(staff, measure, index), this, kLinkedFieldsOfMeasureNumberPlaces, force,
                        items);
    save(staff, measure, index, *this);
    return true;
}

LINK_STATE MeasNumbIndivPos::GetLinkState(int16_t staff, int16_t measure, uint16_t region) {
    const int16_t index = MeasNumbIndivPos().LoadMeasNumbIndivPosForRegion(staff, measure, region);
    return index < 0 ? kNoLink
                     : GetFieldsLinkState(key_of(staff, measure, index), kLinkedFieldsOfMeasureNumberPlaces);
}
void MeasNumbIndivPos::SetLinkState(LINK_STATE state, int16_t staff, int16_t measure, uint16_t region) {
    const int16_t index = MeasNumbIndivPos().LoadMeasNumbIndivPosForRegion(staff, measure, region);
    if (index >= 0)
        SetFieldsLinkState(state, key_of(staff, measure, index), kLinkedFieldsOfMeasureNumberPlaces,
                           kLinkAll);
}

bool MeasNumbIndivPos::Delete(int16_t staff, int16_t measure) {
    const bool any = DeleteDetailsMultiple(kMeasureNumberPositionTag, uint16_t(staff), uint16_t(measure));
    if (any) mark_measure(measure);
    return any;
}
bool MeasNumbIndivPos::Delete(int16_t staff, int16_t measure, uint16_t region) {
    const int16_t index = MeasNumbIndivPos().LoadMeasNumbIndivPosForRegion(staff, measure, region);
    if (index < 0) return false;
    for (int16_t i = 0; i < kIncis; ++i)
        DeleteDetail(kMeasureNumberPositionTag, uint16_t(staff), uint16_t(measure), int16_t(index * kIncis));
    mark_measure(measure);
    return true;
}

bool MeasNumbIndivPos::SweepInstMeasure(int16_t staff, int16_t measure, int16_t& index) {
    if (index + 1 >= count_places(staff, measure)) return false;
    ++index;
    return true;
}
bool MeasNumbIndivPos::SweepMeasure(int16_t measure, int16_t& staff, int16_t& index) {
    return sweep(0, uint16_t(measure), staff, measure, index);
}
bool MeasNumbIndivPos::Sweep(int16_t& staff, int16_t& measure, int16_t& index) {
    return sweep(0, 0, staff, measure, index);
}

bool MeasNumbIndivPos::CopyReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure) {
    return CopyDetailsReplace(kMeasureNumberPositionTag, uint16_t(staff), uint16_t(measure),
                              uint16_t(to_staff), uint16_t(to_measure));
}
