#include "engine/score/attached/ossias.h"

#include "engine/records/measure_data.h"
#include "engine/records/tags.h"
#include "engine/score/attached/by_distance.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

// OssiaHeader::flags.
constexpr uint16_t kOssiaCompositeDurations = 0x0200, kOssiaCompositeBeats = 0x0400;
constexpr uint16_t kOssiaOldBarlines = 0x0800;

constexpr LinkedFields kMeasureOssiaFields[] = {
    {offsetof(MeasOssiaAssign, vert), offsetof(MeasOssiaAssign, horz), 1},
    {offsetof(MeasOssiaAssign, flags), offsetof(MeasOssiaAssign, flags), 2, kLinkHiddenFlags, kOssiaHidden},
};
constexpr LinkedFields kPageOssiaFields[] = {
    {offsetof(PageOssiaAssign, vert), offsetof(PageOssiaAssign, width), 1},
    {offsetof(PageOssiaAssign, flags), offsetof(PageOssiaAssign, flags), 2, kLinkHiddenFlags, kOssiaHidden},
};

eDetailKey ossia_key(int16_t staff, int16_t measure, int16_t inci) {
    return {kOssiaAssignmentTag, uint16_t(staff), uint16_t(measure), inci};
}
eOtherKey ossia_key(int16_t page, int16_t inci) { return {kPageOssiaTag, uint16_t(page), inci}; }

}  // namespace

// ---- fragments

void OssiaMusic::ReverseBytes() { reverse_words(*this); }

void OssiaBounds::ReverseBytes() {
    *this = {reversed_bytes(vert), reversed_bytes(horz), reversed_bytes(right), reversed_bytes(beforeMusic)};
}

TIMESIG OssiaHeader::GetTimeSig() const {
    TIMESIG metre;
    metre.beats = beats, metre.beatDur = beatDur;
    set_bits(metre.flags, kMetreCompositeBeats, flags & kOssiaCompositeBeats);
    set_bits(metre.flags, kMetreCompositeDurations, flags & kOssiaCompositeDurations);
    return metre;
}

void OssiaHeader::SetTimeSig(const TIMESIG& metre) {
    beats = metre.beats, beatDur = metre.beatDur;
    set_bits(flags, kOssiaCompositeBeats, metre.flags & kMetreCompositeBeats);
    set_bits(flags, kOssiaCompositeDurations, metre.flags & kMetreCompositeDurations);
}

Barline BarlineOfOldFlags(uint16_t flags) {
    constexpr Barline kOfOldStyle[] = {kNormalBarline, kDoubleBarline, kNormalBarline, kDoubleBarline,
                                       kThickBarline,  kFinalBarline,  kFinalBarline,  kFinalBarline};
    return kOfOldStyle[get_field<5, 3>(flags)];
}
void OssiaHeader::ConvertBarlineFlags_Tmx30() {
    if (!(flags & kOssiaOldBarlines)) return;
    set_bits(flags, kOssiaOldBarlines, false);
    SetBarlineStyle(BarlineOfOldFlags(flags));
}

void OssiaHeader::ReverseBytes() { reverse_words(*this); }

// ---- in measures

bool MeasOssiaAssign::LoadMeasOssiaAssign(int16_t staff, int16_t measure, int16_t inci) {
    return LoadDetail(ossia_key(staff, measure, inci), this);
}

int16_t MeasOssiaAssign::SaveMeasOssiaAssign(int16_t staff, int16_t measure, int16_t inci, bool force,
                                             LINK_ITEMS_TYPE items) const {
    if (inci < 0) return CreateDetail(kOssiaAssignmentTag, uint16_t(staff), uint16_t(measure), this);
    UnlinkChangedFields(ossia_key(staff, measure, inci), this, kMeasureOssiaFields, force, items);
    SaveDetail(kOssiaAssignmentTag, uint16_t(staff), uint16_t(measure), inci, this);
    return inci;
}

void MeasOssiaAssign::Delete(int16_t staff, int16_t measure, int16_t inci) {
    DeleteDetail(kOssiaAssignmentTag, uint16_t(staff), uint16_t(measure), inci);
}
void MeasOssiaAssign::Delete(int16_t staff, int16_t measure, ODU start, ODU end) {
    DeleteByDistance(kOssiaAssignmentTag, staff, measure, start, end);
}

void MeasOssiaAssign::CopyReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure) {
    CopyDetailsReplace(kOssiaAssignmentTag, uint16_t(staff), uint16_t(measure), uint16_t(to_staff),
                       uint16_t(to_measure));
}
void MeasOssiaAssign::MoveReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure) {
    MoveDetailsReplace(kOssiaAssignmentTag, uint16_t(staff), uint16_t(measure), uint16_t(to_staff),
                       uint16_t(to_measure));
}

bool MeasOssiaAssign::Sweep(int16_t& staff, int16_t measure, int16_t& inci) {
    eDetailKey key = ossia_key(staff, measure, inci);
    const bool found = key.SweepDetails(kOssiaAssignmentTag, 0, uint16_t(measure));
    staff = int16_t(key.cmper1), inci = key.inci;
    return found;
}
bool MeasOssiaAssign::SweepAll(int16_t& staff, int16_t& measure, int16_t& inci) {
    eDetailKey key = ossia_key(staff, measure, inci);
    const bool found = key.SweepDetails(kOssiaAssignmentTag);
    staff = int16_t(key.cmper1), measure = int16_t(key.cmper2), inci = key.inci;
    return found;
}

LINK_STATE MeasOssiaAssign::GetLinkState(int16_t staff, int16_t measure, int16_t inci) {
    return GetFieldsLinkState(ossia_key(staff, measure, inci), kMeasureOssiaFields);
}
void MeasOssiaAssign::SetLinkState(LINK_STATE state, int16_t staff, int16_t measure, int16_t inci,
                                   LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, ossia_key(staff, measure, inci), kMeasureOssiaFields, items);
}

void MeasOssiaAssign::ReverseBytes() { reverse_words(*this); }

// ---- on pages

bool PageOssiaAssign::LoadPageOssiaAssign(int16_t page, int16_t inci) {
    return LoadOther(ossia_key(page, inci), this);
}

int16_t PageOssiaAssign::SavePageOssiaAssign(int16_t page, int16_t inci, bool force,
                                             LINK_ITEMS_TYPE items) const {
    if (inci < 0) return CreateOther(kPageOssiaTag, uint16_t(page), this);
    UnlinkChangedFields(ossia_key(page, inci), this, kPageOssiaFields, force, items);
    SaveOther(kPageOssiaTag, uint16_t(page), inci, this);
    return inci;
}

void PageOssiaAssign::Delete(int16_t page, int16_t inci) { DeleteOther(kPageOssiaTag, uint16_t(page), inci); }
bool PageOssiaAssign::Exists(int16_t page, int16_t inci) {
    return ExistOther(kPageOssiaTag, uint16_t(page), inci);
}

bool PageOssiaAssign::Sweep(int16_t& page, int16_t& inci) {
    eOtherKey key = ossia_key(page, inci);
    const bool found = key.SweepOthers(kPageOssiaTag);
    page = int16_t(key.cmper), inci = key.inci;
    return found;
}

LINK_STATE PageOssiaAssign::GetLinkState(int16_t page, int16_t inci) {
    return GetFieldsLinkState(ossia_key(page, inci), kPageOssiaFields);
}
void PageOssiaAssign::SetLinkState(LINK_STATE state, int16_t page, int16_t inci, LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, ossia_key(page, inci), kPageOssiaFields, items);
}
