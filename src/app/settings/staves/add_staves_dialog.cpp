#include "app/settings/staves/add_staves_dialog.h"

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/31999-program-messages.h"

namespace {

class AddStaves : public KCTamsorDialog {
public:
    explicit AddStaves(uint16_t list) : KCTamsorDialog(11474), list_(list) {}

    NewStavesAnswer answer{1, GetDefaultStaffSepar()};

private:
    enum Item : int16_t { kCount = 6, kDistance = 7 };

    bool OnInitDialog() override {
        SetDlgItemSignedShort(kCount, answer.count);
        SetDlgItemUserLong(kDistance, -answer.separation);
        return true;
    }

    void OnOK() override {
        answer.count = GetDlgItemSignedShort(kCount);
        answer.separation = -GetDlgItemUserLong(kDistance);
        if (answer.count > kMostStaves - CountInstruments(list_))
            TmxMessageBox(GetDialogWindow(dialog()), kExclamationSign, kMostStavesReached, kMostStaves);
        else
            KCTamsorDialog::OnOK();
    }

    const uint16_t list_;
};

}  // namespace

NewStavesAnswer AddStavesDialog(uint16_t list) {
    AddStaves dialog(list);
    return dialog.DoModal() ? dialog.answer : NewStavesAnswer{0, 0};
}
