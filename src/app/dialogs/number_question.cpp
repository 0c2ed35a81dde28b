#include "app/dialogs/number_question.h"

#include "app/dialogs/dialog_class.h"

namespace {

class NumberDialog : public KCTamsorDialog {
public:
    NumberDialog() : KCTamsorDialog(32751) {}
    void OnOK() override {
        constexpr int16_t kNumber = 3;
        number = GetDlgItemSignedLong(kNumber);
        KCTamsorDialog::OnOK();
    }

    int32_t number = 0;
};

}  // namespace

int32_t AskForLongDialog(WindowRef parent) {
    NumberDialog dialog;
    dialog.DoModal(parent);
    return dialog.number;
}
