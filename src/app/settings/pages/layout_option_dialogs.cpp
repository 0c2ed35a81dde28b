#include "app/settings/pages/layout_option_dialogs.h"

#include "app/dialogs/dialog.h"
#include "app/settings/pages/adjusted_ranges.h"
#include "app/shell/current_view.h"
#include "app/shell/life/preferences.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/304-messages.h"

namespace {

const Preferences kStoredLayoutChoices{
    Preference(620, KCSpaceSystemsEvenly::m_bReflowSystems),
    Preference(622, KCSpaceSystemsEvenly::m_nPercentFull).within(0, 100),
    Preference(624, KCSpaceSystemsEvenly::m_nCurrentRadioButton)
        .within(KCSpaceSystemsEvenly::kPageInView, KCSpaceSystemsEvenly::kPageRange),
    Preference(736, KCSpaceSystemsEvenly::m_bNbrOfSystems),
    Preference(738, KCSpaceSystemsEvenly::m_nNbrSystemsPerPage).within(2, INT16_MAX),
    Preference(626, KCInsertSystems::m_nNumMeasPerSys).within(1, INT16_MAX),
    Preference(628, KCInsertSystems::m_nNumSystems).within(1, INT16_MAX),
    Preference(630, KCInsertSystems::m_bDoSpaceSystems),
};

}  // namespace

// ---- spacing systems evenly

bool KCSpaceSystemsEvenly::OnInitDialog() {
    CheckRadioButton(kPageInView, kPageRange, m_nCurrentRadioButton);
    SetDlgItemSignedShort(kPage, GetPageScrollVal());
    SetDlgItemSignedLong(kFrom, std::max(m_nFirstPage, 1));
    if (m_nLastPage) SetDlgItemSignedLong(kTo, m_nLastPage);
    CheckRadioButton(kFixedNumber, kAsTheyAre,
                     m_bNbrOfSystems    ? kFixedNumber
                     : m_bReflowSystems ? kReflow
                                        : kAsTheyAre);
    SetDlgItemSignedLong(kPerPage, m_nNbrSystemsPerPage);
    SetDlgItemSignedLong(kPercent, m_nPercentFull);
    enable_items();
    return true;
}

intptr_t KCSpaceSystemsEvenly::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit || item < kFixedNumber || item > kAsTheyAre) return 0;
    return enable_items(), 1;
}

void KCSpaceSystemsEvenly::OnOK() {
    constexpr int32_t kLeastPerPage = 2;
    const auto number_in = [this](int16_t item) { return std::max(GetDlgItemSignedLong(item), 0); };
    int32_t per_page = number_in(kPerPage);
    if (IsRadioButtonChecked(kFixedNumber) && per_page < kLeastPerPage) {
        if (TmxMessageBox(GetDialogWindow(dialog()), kYesNoBox | kNoteSign, kAskForLeastPerPage) !=
            kYesAnswer)
            return;
        per_page = kLeastPerPage;
    }
    m_nCurrentRadioButton = WhichRadioIsChecked(kPageInView, kPageRange);
    if (m_nCurrentRadioButton == kPageInView)
        m_nFirstPage = m_nLastPage = number_in(kPage);
    else if (m_nCurrentRadioButton == kAllPages)
        m_nFirstPage = 1, m_nLastPage = 0;
    else
        m_nFirstPage = number_in(kFrom), m_nLastPage = number_in(kTo);
    m_bReflowSystems = IsRadioButtonChecked(kReflow);
    m_nPercentFull = std::min(number_in(kPercent), 100);
    m_bNbrOfSystems = IsRadioButtonChecked(kFixedNumber);
    m_nNbrSystemsPerPage = per_page;
    KCTamsorDialog::OnOK();
}

void KCSpaceSystemsEvenly::enable_items() {
    EnableDlgItem(kPerPage, IsRadioButtonChecked(kFixedNumber));
    EnableDlgItem(kPercent, !IsRadioButtonChecked(kFixedNumber));
}

// ---- inserting systems

bool KCInsertSystems::OnInitDialog() {
    SetDlgItemSignedShort(kSystems, m_nNumSystems);
    SetDlgItemSignedShort(kStart, m_nStartingSys);
    SetDlgItemSignedShort(kMeasures, m_nNumMeasPerSys);
    CheckDlgButton(kSpaceEvenly, m_bDoSpaceSystems);
    return true;
}

void KCInsertSystems::OnOK() {
    m_nNumSystems = GetDlgItemSignedShort(kSystems);
    m_nStartingSys = GetDlgItemSignedShort(kStart);
    m_nNumMeasPerSys = GetDlgItemSignedShort(kMeasures);
    m_bDoSpaceSystems = IsCheckboxChecked(kSpaceEvenly);
    KCTamsorDialog::OnOK();
}

// ---- optimizing systems

bool KCSSOptimizeDlg::OnInitDialog() {
    CheckRadioButton(kOptimize, kUndoIt, m_bOptimize ? kOptimize : kUndoIt);
    CheckDlgButton(kRemoveEmpty, m_bRemoveEmptyStaves);
    CheckDlgButton(kAsk, m_bAskBeforeRemove);
    CheckDlgButton(kKeepOne, m_bKeepAtLeastOne);
    CheckRadioButton(kWhole, kRange, m_bChangeWholeDoc ? kWhole : kRange);
    SetDlgItemSignedLong(kFrom, m_nStartSys);
    if (m_nEndSys < kThroughTheLast) SetDlgItemSignedLong(kTo, m_nEndSys);
    enable_items();
    return true;
}

intptr_t KCSSOptimizeDlg::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit) return 0;
    if (item == kFrom || item == kTo) return CheckRadioButton(kWhole, kRange, kRange), 1;
    if (item >= kOptimize && item <= kRemoveEmpty) return enable_items(), 1;
    return 0;
}

void KCSSOptimizeDlg::OnOK() {
    m_bOptimize = IsRadioButtonChecked(kOptimize);
    m_bRemoveEmptyStaves = IsCheckboxChecked(kRemoveEmpty);
    m_bAskBeforeRemove = IsCheckboxChecked(kAsk);
    m_bKeepAtLeastOne = IsCheckboxChecked(kKeepOne);
    m_bChangeWholeDoc = IsRadioButtonChecked(kWhole);
    m_nStartSys = std::max<int16_t>(GetDlgItemSignedShort(kFrom), 1);
    m_nEndSys = range_end(GetDlgItemSignedShort(kTo));
    KCTamsorDialog::OnOK();
}

void KCSSOptimizeDlg::enable_items() {
    const bool optimizes = IsRadioButtonChecked(kOptimize);
    EnableDlgItem(kRemoveEmpty, optimizes);
    for (const Item item : {kAsk, kKeepOne})
        EnableDlgItem(item, optimizes && IsCheckboxChecked(kRemoveEmpty));
}
