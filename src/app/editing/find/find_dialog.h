#pragma once

#include "app/dialogs/dialog_class.h"
#include "app/editing/find/rhythm_search.h"

// Selects the places with the rhythm of a pattern, one after the other. In this edition it paints nothing.
class CSmartFindDlg : public KCTamsorDialog {
public:
    CSmartFindDlg(const TMXREGION& pattern, const TMXREGION& region)
        : KCTamsorDialog(29439), search_(pattern, region) {}

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;
    void OnCancel() override;

private:
    void OnFind();
    void UpdateDlgSaveSettings();

    static inline uint16_t m_Settings = 0;  // the check boxes, until the program ends
    RhythmSearch search_;
};
