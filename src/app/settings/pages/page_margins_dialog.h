#pragma once

#include "app/dialogs/dialog_class.h"
#include "engine/records/page_format.h"

// Changes margins of the current part's pages. It is modeless: OK applies them as one step of undo and leaves
// it open, Cancel hides it.
class KCPgLayoutEditPageMargins : public KCTamsorDialog {
public:
    KCPgLayoutEditPageMargins() : KCTamsorDialog(29461) {}

    inline static bool m_bTopIsChecked = true, m_bLeftIsChecked = true, m_bBottomIsChecked = true,
                       m_bRightIsChecked = true;

private:
    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;
    void OnCancel() override;
    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override;

    int16_t chosen_pages() const;
    void store_range();
    void show(const PageMargins& margins);
    void ShowPageInView();
    PageMargins typed_margins() const;
    // These margins, with the checked ones as they are typed.
    PageMargins changed(PageMargins margins) const;
    PAGEFORMAT changed(PAGEFORMAT format) const;

    PageMargins in_view_;  // of the page in view, when they were last shown or applied
};
