#include "app/setup/worksheets/menu_notice.h"

#include "app/dialogs/notice.h"
#include "app/shell/commands/menu_bar.h"
#include "engine/utility/menu_items.h"

namespace {

class ShowWorksheetsMenuDlg : public KCNoticeWithEnd {
public:
    ShowWorksheetsMenuDlg() : KCNoticeWithEnd(11055, showDialog, kNeverAgain) {}
    inline static bool showDialog = true;  // until the program ends

private:
    static constexpr int16_t kNeverAgain = 4;
    void OnCancel() override { remember(), KCNoticeWithEnd::OnCancel(); }
};

}  // namespace

void DoShowWorksheetsMenuDlg() {
    if (HasWorksheetsMenu() || !ShowWorksheetsMenuDlg::showDialog || !ShowWorksheetsMenuDlg().DoModal())
        return;
    AddWorksheetsMenu();
    MenuEnableSelf(kWorksheetsMenu, false);
}
