#include "app/editing/find/find_dialog.h"

#include "app/editing/region_highlight.h"
#include "app/shell/view_positions.h"
#include "engine/records/bits.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/304-messages.h"

namespace {

constexpr int16_t kFindNextButton = 12, kFindButton = 13, kPaintButton = 14;
constexpr std::pair<int16_t, uint16_t> kPaintBoxes[] = {{5, 0x01}, {6, 0x02}, {7, 0x04},
                                                        {8, 0x08}, {9, 0x10}, {11, 0x100}};

}  // namespace

bool CSmartFindDlg::OnInitDialog() {
    for (const auto& [box, bit] : kPaintBoxes) CheckDlgButton(box, (m_Settings & bit) != 0);
    DisableDlgControl(kPaintButton);
    HideDlgControl(kFindNextButton);
    SetDlgFocus(kFindButton);
    return false;
}

intptr_t CSmartFindDlg::OnWM_COMMAND(int item, int, intptr_t, intptr_t) {
    if (item != kFindButton && item != kFindNextButton) return 0;
    OnFind();
    return 1;
}

void CSmartFindDlg::OnFind() {
    bool cancelled;
    if (const std::optional<TMXREGION> found = search_.FindNextPattern(cancelled)) {
        MoveToMeasure(GetInstFromIUSlot(found->start.list, found->start.slot), found->start.measure);
        SelectRegion(*found);
        EnableDlgControl(kPaintButton);
        HideDlgControl(kFindButton), ShowDlgControl(kFindNextButton);
        SetDlgFocus(kFindNextButton);
    } else if (!cancelled) {
        SelectRegion({});
        TmxMessageBox(nullptr, kNoteSign, kNoMorePlaces);
        OnCancel();
    }
}

void CSmartFindDlg::UpdateDlgSaveSettings() {
    for (const auto& [box, bit] : kPaintBoxes) set_bits(m_Settings, bit, IsCheckboxChecked(box));
}

void CSmartFindDlg::OnOK() { OnCancel(); }

void CSmartFindDlg::OnCancel() {
    SelectRegion({});
    UpdateDlgSaveSettings();
    KCTamsorDialog::OnCancel();
}
