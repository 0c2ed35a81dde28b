#include "app/settings/pages/system_margins_dialog.h"

#include "app/dialogs/messages.h"
#include "app/settings/pages/adjusted_ranges.h"
#include "app/settings/pages/asks.h"
#include "engine/score/pages/systems.h"

namespace {

enum SystemMarginItem : int16_t {
    kSystemTop = 4,
    kSystemLeft = 5,
    kSystemRight = 6,
    kSystemBottom = 7,
    kSystemDistance = 13,
    kFromSystem = 14,
    kToSystem = 15,
    kNextSystemOffset = 16,
    kShownSystem = 17,
    kAllSystems = 21,
};

// The check box that says whether a value is applied.
int16_t system_box_of(int item) { return int16_t(item == kSystemDistance ? 12 : item - kSystemTop + 8); }

}  // namespace

bool KCPageLayoutEditSysMargins::OnInitDialog() {
    CheckDlgButton(system_box_of(kSystemTop), m_bTopIsChecked);
    UpdateDialog();
    return true;
}

intptr_t KCPageLayoutEditSysMargins::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit) return 0;
    switch (item) {
        case kSystemTop:
        case kSystemLeft:
        case kSystemRight:
        case kSystemBottom:
        case kSystemDistance:
            SetDlgItemText(kShownSystem, "??");
            SetDlgButton(system_box_of(item));
            return 1;
        case kFromSystem:
            AdjustSysStart = std::max<int16_t>(GetDlgItemSignedShort(kFromSystem), 0);
            if (AdjustSysEnd && AdjustSysEnd < AdjustSysStart)
                AdjustSysEnd = AdjustSysStart, show_range_end();
            break;
        case kToSystem:
            AdjustSysEnd = range_end(GetDlgItemSignedShort(kToSystem));
            if (!AdjustSysStart) SetDlgItemSignedShort(kFromSystem, AdjustSysStart = 1);
            break;
        case kAllSystems:
            SetDlgItemSignedShort(kFromSystem, AdjustSysStart = 1);
            AdjustSysEnd = kThroughTheLast, show_range_end();
            break;
        default:
            return 0;
    }
    // What a person has typed stays.
    if (GetDlgItemSignedShort(kShownSystem)) show_first_system();
    UpdateSelectedSystemHandles();
    return 1;
}

void KCPageLayoutEditSysMargins::OnOK() {
    const auto if_checked = [this](int16_t item, OVPU value) {
        return IsCheckboxChecked(system_box_of(item)) ? std::optional(value) : std::nullopt;
    };
    top = if_checked(kSystemTop, GetDlgTopSystemMargin(kSystemTop));
    left = if_checked(kSystemLeft, GetDlgLeftSystemMargin(kSystemLeft));
    right = if_checked(kSystemRight, GetDlgRightSystemMargin(kSystemRight));
    bottom = if_checked(kSystemBottom, GetDlgBottomSystemMargin(kSystemBottom));
    distance = if_checked(kSystemDistance, GetDlgDistanceBetweenSystems(kSystemDistance));
    m_bTopIsChecked = top.has_value();
    KCTamsorDialog::OnOK();
}

void KCPageLayoutEditSysMargins::UpdateDialog() {
    SetDlgItemText(kFromSystem, AdjustSysStart ? std::to_string(AdjustSysStart) : "");
    show_range_end();
    show_first_system();
    SetDlgItemUserLong(kNextSystemOffset, next_system_offset_);
}

void KCPageLayoutEditSysMargins::show_range_end() {
    SetDlgItemText(kToSystem, range_end(AdjustSysEnd) == kThroughTheLast ? "" : std::to_string(AdjustSysEnd));
}

void KCPageLayoutEditSysMargins::show_first_system() {
    const int16_t number = std::max<int16_t>(AdjustSysStart, 1);
    SSPEC system;
    if (!system.Load(number)) return;
    SetDlgTopSystemMargin(kSystemTop, OVPU(system.topMargin));
    SetDlgLeftSystemMargin(kSystemLeft, OVPU(system.leftMargin));
    SetDlgRightSystemMargin(kSystemRight, OVPU(system.rightMargin));
    SetDlgBottomSystemMargin(kSystemBottom, OVPU(system.bottomMargin));
    SetDlgDistanceBetweenSystems(kSystemDistance, OVPU(system.distanceBetweenSystems));
    SetDlgItemSignedShort(kShownSystem, number);
}
