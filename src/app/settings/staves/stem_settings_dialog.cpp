#include "app/settings/staves/stem_settings_dialog.h"

#include "app/dialogs/items/user_units.h"
#include "app/dialogs/messages.h"

namespace {

enum StemItem : int16_t {
    kNormalStemsItem = 5,
    kStemsUpItem = 6,
    kStemsDownItem = 7,
    kShowBeamsItem = 8,
    kFromNoteheadItem = 11,
    kFromStaffItem = 12,
    kStemUnitItem = 21,
    kUseEndOffsetsItem = 33,
    kUseStartOffsetsItem = 36,
};
constexpr int16_t kStemStartItems[] = {11, 12, 13, 14, 34, 35, 41}, kStemEndItems[] = {19, 20, 22, 24};
constexpr int16_t kFromNoteheadPictures[] = {15, 17}, kFromStaffPictures[] = {16, 18};

constexpr struct {
    int16_t item;
    int32_t STAFFSPEC_BASE::*field;
} kStemOffsets[] = {{9, &STAFFSPEC_BASE::stemHorzOffsetUp},   {10, &STAFFSPEC_BASE::stemHorzOffsetDown},
                    {13, &STAFFSPEC_BASE::stemStartOffsetUp}, {14, &STAFFSPEC_BASE::stemStartOffsetDown},
                    {19, &STAFFSPEC_BASE::stemEndOffsetUp},   {20, &STAFFSPEC_BASE::stemEndOffsetDown}};

constexpr struct {
    int16_t item;
    StemSetting bit;
} kStemBoxes[] = {{kShowBeamsItem, kStaffShowsBeams},
                  {kUseStartOffsetsItem, kStemsUseStartOffsets},
                  {kUseEndOffsetsItem, kStemsUseEndOffsets}};

}  // namespace

void KCStemSettingsDlg::GetStemSettings(STAFFSPEC_BASE& staff) const {
    staff.SetStemDirection(stems_.GetStemDirection());
    set_bits(staff.stemSettings, kStemsStartAtStaff, stems_.has(kStemsStartAtStaff));
    for (const auto& box : kStemBoxes) set_bits(staff.stemSettings, box.bit, stems_.has(box.bit));
    for (const auto& offset : kStemOffsets) staff.*offset.field = stems_.*offset.field;
}

bool KCStemSettingsDlg::OnInitDialog() {
    unit_ = std::clamp(UnitsOfMeasurement, kUnitOVPUs, kUnitSpaces);
    unit_popup_.Init(dialog(), kStemUnitItem);
    unit_popup_.SetIndex(unit_);
    if (stems_.has(kStemsForcedUp) && stems_.has(kStemsForcedDown)) stems_.SetStemDirection(kStemsNormal);
    CheckRadioButton(kNormalStemsItem, kStemsDownItem,
                     int16_t(kNormalStemsItem + (stems_.GetStemDirection() - kStemsNormal)));
    CheckRadioButton(kFromNoteheadItem, kFromStaffItem,
                     stems_.has(kStemsStartAtStaff) ? kFromStaffItem : kFromNoteheadItem);
    for (const auto& box : kStemBoxes) CheckDlgButton(box.item, stems_.has(box.bit));
    UpdateStartBitmaps(), UpdateEditControls(), UpdateDependencies();
    return true;
}

intptr_t KCStemSettingsDlg::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    for (const auto& offset : kStemOffsets)
        if (item == offset.item && notify == kLostFocus)
            return SetDlgItemUserOFIX(offset.item, GetDlgItemUserOFIX(offset.item, unit_), unit_), 1;
    if (notify != kItemHit) return 0;
    if (item == kFromNoteheadItem || item == kFromStaffItem) return UpdateStartBitmaps(), 1;
    if (item == kUseStartOffsetsItem || item == kUseEndOffsetsItem) return UpdateDependencies(), 1;
    if (item == kStemUnitItem) return OnSelchangeUnits(), 1;
    return 0;
}

void KCStemSettingsDlg::OnOK() {
    stems_.SetStemDirection(IsRadioButtonChecked(kStemsUpItem)     ? kStemsAlwaysUp
                            : IsRadioButtonChecked(kStemsDownItem) ? kStemsAlwaysDown
                                                                   : kStemsNormal);
    set_bits(stems_.stemSettings, kStemsStartAtStaff, IsRadioButtonChecked(kFromStaffItem));
    for (const auto& box : kStemBoxes) set_bits(stems_.stemSettings, box.bit, IsCheckboxChecked(box.item));
    CaptureEditControls();
    KCTamsorDialog::OnOK();
}

void KCStemSettingsDlg::CaptureEditControls() {
    for (const auto& offset : kStemOffsets)
        stems_.*offset.field = GetDlgItemUserOFIX(offset.item, unit_).value;
}

void KCStemSettingsDlg::UpdateEditControls() {
    for (const auto& offset : kStemOffsets)
        SetDlgItemUserOFIX(offset.item, OFIX(stems_.*offset.field), unit_);
}

void KCStemSettingsDlg::UpdateStartBitmaps() {
    const bool from_staff = IsRadioButtonChecked(kFromStaffItem);
    for (const int16_t item : kFromNoteheadPictures) ShowHideDlgControl(item, !from_staff);
    for (const int16_t item : kFromStaffPictures) ShowHideDlgControl(item, from_staff);
}

void KCStemSettingsDlg::UpdateDependencies() {
    for (const int16_t item : kStemStartItems) EnableDlgItem(item, IsCheckboxChecked(kUseStartOffsetsItem));
    for (const int16_t item : kStemEndItems) EnableDlgItem(item, IsCheckboxChecked(kUseEndOffsetsItem));
}

void KCStemSettingsDlg::OnSelchangeUnits() {
    CaptureEditControls();
    unit_ = EUNIT(unit_popup_.GetIndex());
    UpdateEditControls();
}
