#include "engine/text/measure_texts.h"

#include <cstddef>

#include "engine/records/tags.h"
#include "engine/score/measures/pickup.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/details.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr LinkedFields kLinkedFieldsOfMeasureTexts[] = {
    {offsetof(MeasTextAssign, horz), offsetof(MeasTextAssign, vert), 1},
    {offsetof(MeasTextAssign, flags), offsetof(MeasTextAssign, flags), 2, kLinkHiddenFlags,
     kMeasureTextHidden},
};

eDetailKey key_of(int16_t staff, int16_t measure, int16_t inci) {
    return {kMeasureTextTag, uint16_t(staff), uint16_t(measure), inci};
}

}  // namespace

bool MeasTextAssign::LoadMeasTextAssign(int16_t staff, int16_t measure, int16_t inci, int16_t* count) {
    return LoadDetail(key_of(staff, measure, inci), this, count);
}

int16_t MeasTextAssign::SaveMeasTextAssign(int16_t staff, int16_t measure, int16_t inci, bool force,
                                           LINK_ITEMS_TYPE items) const {
    if (inci < 0) return CreateDetail(kMeasureTextTag, uint16_t(staff), uint16_t(measure), this);
    UnlinkChangedFields(key_of(staff, measure, inci), this, kLinkedFieldsOfMeasureTexts, force, items);
    SaveDetail(kMeasureTextTag, uint16_t(staff), uint16_t(measure), inci, this);
    return inci;
}

bool MeasTextAssign::SweepMeasTextAssign(int16_t staff, int16_t measure, int16_t& inci) {
    if (!ExistDetail(kMeasureTextTag, uint16_t(staff), uint16_t(measure), int16_t(inci + 1))) return false;
    ++inci;
    return true;
}

bool MeasTextAssign::SweepAllMeasTextAssign(int16_t& staff, int16_t& measure, int16_t& inci) {
    eDetailKey key = key_of(staff, measure, inci);
    const bool found = key.SweepDetails(kMeasureTextTag);
    staff = int16_t(key.cmper1), measure = int16_t(key.cmper2), inci = key.inci;
    return found;
}

void MeasTextAssign::Delete(int16_t staff, int16_t measure, int16_t inci) {
    if (inci < 0) {
        DeleteDetailsMultiple(kMeasureTextTag, uint16_t(staff), uint16_t(measure));
    } else {
        DeleteDetail(kMeasureTextTag, uint16_t(staff), uint16_t(measure), inci);
    }
}

bool MeasTextAssign::Delete(int16_t staff, int16_t measure, ODU start, ODU end) {
    bool any = false;
    MeasTextAssign text;
    for (int16_t inci = 0; text.LoadMeasTextAssign(staff, measure, inci);) {
        const ODU at = text.horz < 0 ? GetMeasureStart(measure) : ODU(text.horz);
        if (at >= start && at <= end) {
            Delete(staff, measure, inci);
            any = true;
        } else {
            ++inci;
        }
    }
    return any;
}

void MeasTextAssign::CopyReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure) {
    CopyDetailsReplace(kMeasureTextTag, uint16_t(staff), uint16_t(measure), uint16_t(to_staff),
                       uint16_t(to_measure));
}

LINK_STATE MeasTextAssign::GetLinkState(int16_t staff, int16_t measure, int16_t inci) {
    return GetFieldsLinkState(key_of(staff, measure, inci), kLinkedFieldsOfMeasureTexts);
}
void MeasTextAssign::SetLinkState(LINK_STATE state, int16_t staff, int16_t measure, int16_t inci,
                                  LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, key_of(staff, measure, inci), kLinkedFieldsOfMeasureTexts, items);
}

void MeasTextAssign::ReverseBytes() { reverse_words(*this); }
