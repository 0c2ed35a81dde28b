#pragma once

#include "app/dialogs/dialog_class.h"

// A notice that a person can have enough of, by checking a box in it.
class KCNoticeWithEnd : public KCTamsorDialog {
public:
    static constexpr int16_t kUsualBox = 3;

    // `wanted` is false once the box of this number is checked.
    KCNoticeWithEnd(int16_t id, bool& wanted, int16_t box = kUsualBox)
        : KCTamsorDialog(id), wanted_(wanted), box_(box) {}

    // Shows the notice while it is wanted; false when the person answers Cancel.
    bool may_go_on(WindowRef parent = nullptr) { return !wanted_ || DoModal(parent); }

protected:
    void OnOK() override { remember(), KCTamsorDialog::OnOK(); }
    void remember() { wanted_ = !IsCheckboxChecked(box_); }

private:
    bool& wanted_;
    int16_t box_;
};
