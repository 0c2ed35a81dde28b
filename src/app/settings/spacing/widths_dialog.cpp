#include "app/settings/spacing/widths_dialog.h"

#include "app/dialogs/dialog_class.h"
#include "app/settings/duration_palette.h"
#include "app/settings/spacing/allotment_dialog.h"
#include "engine/records/bits.h"
#include "engine/utility/message_box.h"
#include "texts/304-messages.h"

namespace {

class KCSpacingWidthsDlg : public KCTamsorDialog {
public:
    explicit KCSpacingWidthsDlg(const LAYOUT_OPTIONS& start) : KCTamsorDialog(29296), options(start) {}

    LAYOUT_OPTIONS options;

private:
    enum Item : int16_t {
        kByTable = 4,
        kTable,
        kBetween,
        kByFormula,
        kDuration = 9,
        kChoose,
        kWidth = 12,
        kRatio = 14
    };
    static constexpr int16_t kDecimals = 6;

    bool OnInitDialog() override {
        CheckDlgButton(kBetween, !(options.switches & kScaleShorterDuration));
        SetDlgItemSignedLong(kDuration, options.referenceDuration);
        SetDlgItemUserLong(kWidth, OVPU(options.referenceWidth));
        SetDlgItemFloat(kRatio, options.ratio, kDecimals);
        show_method();
        return true;
    }

    void show_method() {
        const bool by_table = options.useAllotments;
        CheckDlgButton(kByTable, by_table), CheckDlgButton(kByFormula, !by_table);
        for (const Item item : {kTable, kBetween}) EnableDlgItem(item, by_table);
        for (const Item item : {kDuration, kChoose, kWidth, kRatio}) EnableDlgItem(item, !by_table);
    }

    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item == kByTable || item == kByFormula) options.useAllotments = item == kByTable, show_method();
        if (item == kTable) DurationAllotmentDialog(dialog().window(), options.allotments);
        if (item == kChoose)
            if (const ODU chosen = SetDurationDialog(dialog().window(), ODU(GetDlgItemSignedLong(kDuration)));
                chosen != 0)
                SetDlgItemSignedLong(kDuration, chosen.value);
        return 0;
    }

    void OnOK() override {
        const double ratio = GetDlgItemFloat(kRatio);
        if (!(ratio >= 1 && ratio <= 2)) {
            TmxMessageBox(dialog().window(), kOkBox | kExclamationSign, kWrongWidthRatio);
            SetDlgItemFloat(kRatio, ratio > 2 ? 2 : 1, kDecimals);
            return SelectDlgText(dialog(), kRatio, 0, INT16_MAX);
        }
        if (!ValidField(dialog(), kDuration, GetDlgItemSignedLong(kDuration) >= 1)) return;
        options.ratio = float(ratio);
        options.referenceDuration = GetDlgItemSignedLong(kDuration);
        options.referenceWidth = GetDlgItemUserLong(kWidth).value;
        set_bits(options.switches, kScaleShorterDuration, !IsCheckboxChecked(kBetween));
        KCTamsorDialog::OnOK();
    }
};

}  // namespace

bool SpacingWidthsDialog(WindowRef parent, LAYOUT_OPTIONS& options) {
    KCSpacingWidthsDlg dialog(options);
    if (!dialog.DoModal(parent)) return false;
    options = dialog.options;
    return true;
}
