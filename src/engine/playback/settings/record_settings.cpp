#include "engine/playback/settings/record_settings.h"

#include "engine/playback/settings/staff_play_spec.h"
#include "engine/records/playback_tags.h"
#include "engine/score/frames/layers.h"
#include "engine/store/tables/others.h"

namespace {

// Where the record of staff 0 keeps them among its values.
constexpr int kTargetStaffValue = 0, kSavedSplitValue = 1;

}  // namespace

void RECORD_SPEC::LoadRecordSpec(int16_t staff) {
    if (ExistOther(kRecordSettingsTag, uint16_t(staff)))
        LoadOther(kRecordSettingsTag, uint16_t(staff), 0, this);
}

void RECORD_SPEC::SaveRecordSpec(int16_t staff) const {
    SaveOther(kRecordSettingsTag, uint16_t(staff), 0, this);
}

void RECORD_SPEC::SetRecordSpec(RECORD_SETTING setting, int index) {
    if (index < 0 || index >= kSettings) return;
    set_bits(recordBits, 1 << index, setting.records);
    values[index] = setting.value;
}

RECORD_SETTING RECORD_SPEC::GetRecordSetting(int index) const {
    if (index < 0 || index >= kSettings) return {};
    return {values[index == kWholeStaff ? GetCurrentLayer() + 1 : index], (recordBits >> index & 1) != 0};
}

void RECORD_SPEC::SetRecordSpec_NonMultiTrack(int16_t staff, int16_t layer) {
    recordBits = uint16_t(1 << (layer >= 0 && layer < kLayers ? layer + 1 : kWholeStaff));
    values[kTargetStaffValue] = staff;
}

RecordTarget LoadRecordSpec_NonMultiTrackData() {
    const RECORD_SPEC spec(0);
    for (int index = 0; index < RECORD_SPEC::kSettings; ++index)
        if (spec.recordBits >> index & 1) return {spec.values[kTargetStaffValue], int16_t(index - 1)};
    return {spec.values[kTargetStaffValue]};
}

RecordTarget GetRecordTarget() {
    const RecordTarget stored = LoadRecordSpec_NonMultiTrackData();
    const bool is_gone =
        stored.staff && stored.staff != kTapTempoStaff && PlaybackSlotOfStaff(stored.staff) < 0;
    return is_gone ? RecordTarget{GetPlaybackSlot(0).staff} : stored;
}

void SaveRecordSpec_NonMultiTrackData(int16_t staff, int16_t layer) {
    RECORD_SPEC spec(0);
    spec.SetRecordSpec_NonMultiTrack(staff, layer);
    spec.SaveRecordSpec(0);
}

void SetTapTempoSaveSplitType(SPLIT_TYPE type) {
    RECORD_SPEC spec(0);
    spec.values[kSavedSplitValue] = type;
    spec.SaveRecordSpec(0);
}

SPLIT_TYPE GetTapTempoSaveSplitType() { return SPLIT_TYPE(RECORD_SPEC(0).values[kSavedSplitValue]); }

void LoadFlowtakeRecordSettings(int16_t staff, RECORD_SETTING& whole, std::span<RECORD_SETTING> layers) {
    const RECORD_SPEC spec(staff);
    whole = spec.GetRecordSetting(RECORD_SPEC::kWholeStaff);
    for (size_t layer = 0; layer < layers.size() && layer < kLayers; ++layer)
        layers[layer] = spec.GetRecordSetting(int(layer) + 1);
}
