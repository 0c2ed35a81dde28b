#include "app/setup/worksheets/menu_notice.h"

#include "app/dialogs/dialog_class.h"
#include "app/shell/commands/menu_bar.h"
#include "engine/utility/menu_items.h"

namespace {

class ShowWorksheetsMenuDlg : public KCTamsorDialog {
public:
    ShowWorksheetsMenuDlg() : KCTamsorDialog(11055) {}
    inline static bool showDialog = true;  // until the program ends

private:
    void OnOK() override { KeepChoice(), KCTamsorDialog::OnOK(); }
    void OnCancel() override { KeepChoice(), KCTamsorDialog::OnCancel(); }
    void KeepChoice() {
        constexpr int16_t kNeverAgain = 4;
        showDialog = !IsCheckboxChecked(kNeverAgain);
    }
};

}  // namespace

void DoShowWorksheetsMenuDlg() {
    if (HasWorksheetsMenu() || !ShowWorksheetsMenuDlg::showDialog || !ShowWorksheetsMenuDlg().DoModal())
        return;
    AddWorksheetsMenu();
    MenuEnableSelf(kWorksheetsMenu, false);
}
