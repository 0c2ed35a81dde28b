// The handler's record settings.
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/score/frames/layers.h"

namespace {

bool is_layer(int16_t entry) { return entry >= 0 && entry < kLayers; }

void NotifyRecordChange(int16_t slot) {
    if (slot >= 0) notices::play_setting_changed({PlaySettingChange::kRecord, slot});
}

}  // namespace

bool KC_PlaySpecHandler::GetStaffRecord(int16_t slot, int16_t layer) const {
    const int16_t staff = GetStaffNumFromStaffIndex(slot);
    if (!staff) return false;
    if (SplitType == kSplitByChannel) return RECORD_SPEC(staff).GetRecordSetting(layer + 1).records;
    return GetRecordTarget() == RecordTarget{staff, layer};
}

void KC_PlaySpecHandler::set_record(int16_t slot, int16_t layer, bool on) const {
    const int16_t staff = GetStaffNumFromStaffIndex(slot);
    if (SplitType == kSplitByChannel) {
        RECORD_SPEC spec(staff);
        spec.SetRecordSpec({spec.GetRecordSetting(layer + 1).value, on}, layer + 1);
        spec.SaveRecordSpec(staff);
    } else if (on) {
        SaveRecordSpec_NonMultiTrackData(staff, layer);
    } else if (GetStaffRecord(slot, layer)) {
        SaveRecordSpec_NonMultiTrackData(0, RecordTarget::kAllLayers);
    }
}

void KC_PlaySpecHandler::SetStaffRecord(int16_t slot, bool on) const {
    if (GetStaffRecord(slot) != on) ToggleStaffRecord(slot, kWholeStaff);
}

void KC_PlaySpecHandler::ToggleStaffRecord(int16_t slot, int16_t layer) const {
    if (!GetStaffNumFromStaffIndex(slot) || (layer != kWholeStaff && !is_layer(layer))) return;
    if (GetTapTempoStaffRecord()) {
        ToggleTapTempoStaffRecord();
        if (GetStaffRecord(slot, layer)) return;
    }
    const int16_t target_before = GetRecordTarget().staff;
    const bool on = !GetStaffRecord(slot, layer);
    for (int16_t other = kWholeStaff; other < kLayers; ++other)
        if (layer == kWholeStaff ? on : other == kWholeStaff) set_record(slot, other, false);
    set_record(slot, layer, on);
    NotifyRecordChange(slot);
    if (target_before && PlaybackSlotOfStaff(target_before) != slot)
        NotifyRecordChange(PlaybackSlotOfStaff(target_before));
}

PlayButtonState KC_PlaySpecHandler::DeriveStaffRecordSetting(int16_t slot) const {
    for (int16_t layer = 0; layer < kLayers; ++layer)
        if (GetStaffRecord(slot, layer)) return kSomeLayerRecords;
    return GetStaffRecord(slot) ? kRecords : kButtonOff;
}

PlayButtonState KC_PlaySpecHandler::DeriveLayerRecordSetting(int16_t slot, int16_t layer) const {
    if (GetIUTrackType(slot) != kStaffTrack) return kButtonOff;
    if (!is_layer(layer)) return kIsNoLayer;
    if (GetStaffRecord(slot, layer)) return kRecords;
    return GetStaffRecord(slot) && layer == GetCurrentLayer() ? kRecordsAsCurrentLayer : kButtonOff;
}

int16_t KC_PlaySpecHandler::GetRecordVirtChannel(int16_t slot, int16_t entry) const {
    if (entry != kWholeStaff && !is_layer(entry)) return kRecordsNothing;
    if (GetIUTrackType(slot) != kStaffTrack) return 0;
    const RECORD_SPEC spec(GetStaffNumFromStaffIndex(slot));
    const int16_t channel = spec.GetRecordSetting(entry + 1).value;
    for (int layer = 0; entry == kWholeStaff && layer < kLayers; ++layer)
        if (spec.GetRecordSetting(layer + 1).value != channel) return kMixedPlayValue;
    return channel;
}

void KC_PlaySpecHandler::SetRecordVirtChannel(int16_t slot, int16_t entry, int16_t channel) const {
    if (GetIUTrackType(slot) != kStaffTrack) return;
    const int16_t staff = GetStaffNumFromStaffIndex(slot);
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        if (entry != kWholeStaff && entry != layer) continue;
        RECORD_SPEC spec(staff);
        spec.SetRecordSpec({channel, spec.GetRecordSetting(layer + 1).records}, layer + 1);
        spec.SaveRecordSpec(staff);
        notices::play_setting_changed({PlaySettingChange::kRecordChannel, slot, layer});
    }
}

// ---- The tap-tempo staff

PlayButtonState KC_PlaySpecHandler::GetTapTempoStaffRecord() const {
    return SplitType != kSplitByChannel && LoadRecordSpec_NonMultiTrackData().staff == kTapTempoStaff
               ? kRecords
               : kButtonOff;
}

void KC_PlaySpecHandler::SetTapTempoStaffRecord(bool on) const {
    if ((GetTapTempoStaffRecord() == kRecords) != on) ToggleTapTempoStaffRecord();
}

void KC_PlaySpecHandler::ToggleTapTempoStaffRecord() const {
    const SPLIT_TYPE split_before = SplitType;
    const int16_t target_before = LoadRecordSpec_NonMultiTrackData().staff;
    const bool on = !GetTapTempoStaffRecord();
    if (on) SetTapTempoSaveSplitType(SplitType);
    SplitType = on ? kNoSplit : GetTapTempoSaveSplitType();
    SaveRecordSpec_NonMultiTrackData(on ? kTapTempoStaff : int16_t(), RecordTarget::kAllLayers);
    if (!UpdateChangeSplitType(split_before) && target_before)
        NotifyRecordChange(PlaybackSlotOfStaff(target_before));
}

bool KC_PlaySpecHandler::UpdateChangeSplitType(SPLIT_TYPE before) const {
    if ((before == kSplitByChannel) == (SplitType == kSplitByChannel)) return false;
    notices::play_setting_changed({PlaySettingChange::kSplitType});
    return true;
}
