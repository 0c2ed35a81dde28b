#pragma once

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "engine/score/staves/staff_record.h"

// Which way the stems of a staff point, and where they start and end. It changes no record:
//
//     dialog.Init(staff);
//     if (dialog.DoModal(parent)) dialog.GetStemSettings(staff);
class KCStemSettingsDlg : public KCTamsorDialog {
public:
    KCStemSettingsDlg() : KCTamsorDialog(11306) {}

    void Init(const STAFFSPEC_BASE& staff) { stems_ = staff; }
    // Leaves alone whatever the dialog doesn't show.
    void GetStemSettings(STAFFSPEC_BASE& staff) const;

private:
    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;

    void CaptureEditControls();
    void UpdateEditControls();
    void UpdateStartBitmaps();
    void UpdateDependencies();
    void OnSelchangeUnits();

    STAFFSPEC_BASE stems_;
    EUNIT unit_ = kUnitInches;
    UPopupMenu unit_popup_;
};
