#include "app/settings/count_dialogs.h"

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "engine/utility/texts/texts.h"
#include "texts/2200-region-edits.h"

namespace {

constexpr int16_t kMeasuresDialog = 129, kTimesDialog = 28437;

class CountDialog : public KCTamsorDialog {
public:
    // Without a title it has that of its file.
    explicit CountDialog(int16_t id, int32_t title = 0) : KCTamsorDialog(id), title_(title) {}

    int16_t ask() { return DoModal() ? count_ : int16_t(0); }

    bool OnInitDialog() override {
        if (title_) SetWindowText(dialog(), HardGetString(title_));
        SetDlgItemSignedShort(kCount, 1);
        SelectDlgText(dialog(), kCount, 0, INT16_MAX);
        return false;
    }

    void OnOK() override {
        count_ = GetDlgItemSignedShort(kCount);
        if (ValidField(dialog(), kCount, count_ >= 0)) KCTamsorDialog::OnOK();
    }

private:
    static constexpr int16_t kCount = 3;

    int32_t title_;
    int16_t count_ = 0;
};

}  // namespace

int16_t AddMeasureDialog() { return CountDialog(kMeasuresDialog).ask(); }
int16_t HowManyMeasDlg() { return CountDialog(kMeasuresDialog, kUndoInsertMeasures).ask(); }
int16_t HowManyTimesDlg() { return CountDialog(kTimesDialog).ask(); }
