#include "app/documents/libraries/library_dialogs.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "app/settings/choosers/selection_dialog.h"
#include "engine/libraries/definitions/asks.h"
#include "engine/libraries/kinds/library_kinds.h"
#include "engine/records/playback_tags.h"
#include "engine/records/tags.h"
#include "platform/windows/alerts.h"

namespace {

constexpr int16_t kLibraryKindsDialog = 451, kUsesDialog = 470, kOk = 1;
constexpr int32_t kUsedInShapeAlert = 12058;

constexpr struct KindBox {
    int16_t item, kind;
} kKindBoxes[] = {
    {6, kChordSuffixTag},  {12, kOutputChannelTag}, {16, kPercussionMapTag},
    {7, kClefChartOption}, {11, kFretStyleTag},
};

class LibraryKindsDialog : public KCTamsorDialog {
public:
    explicit LibraryKindsDialog(std::vector<int16_t>& kinds)
        : KCTamsorDialog(kLibraryKindsDialog), kinds_(kinds) {}

    bool OnInitDialog() override {
        for (const KindBox& box : kKindBoxes)
            CheckDlgButton(box.item, std::ranges::count(kinds_, box.kind) > 0);
        EnableDlgItem(kOk, !kinds_.empty());
        return true;
    }
    intptr_t OnWM_COMMAND(int, int, intptr_t, intptr_t) override {
        EnableDlgItem(kOk, !chosen().empty());
        return 0;
    }
    void OnOK() override {
        kinds_ = chosen();
        KCTamsorDialog::OnOK();
    }

private:
    std::vector<int16_t> chosen() const {
        std::vector<int16_t> kinds;
        for (const KindBox& box : kKindBoxes)
            if (IsCheckboxChecked(box.item)) kinds.push_back(box.kind);
        return kinds;
    }

    std::vector<int16_t>& kinds_;
};

class UsesDialog : public KCTamsorDialog {
public:
    UsesDialog(int16_t kind, int32_t prompt) : KCTamsorDialog(kUsesDialog), kind_(kind), prompt_(prompt) {}

    FateOfUses fate;

private:
    enum Item : int16_t { kReplaceItem = 6, kNumberItem = 8, kSelectItem = 9, kDeleteItem = 10 };

    bool OnInitDialog() override {
        for (const int16_t item : {kReplaceItem, kDeleteItem}) SetDlgItemRadioGroupNum(item, 1);
        SetDlgButton(kReplaceItem);
        EnableDlgItem(kSelectItem, prompt_ != 0);
        return true;
    }
    void OnOK() override {
        if (IsRadioButtonChecked(kReplaceItem))
            fate = {FateOfUses::kReplace, GetDlgItemUnsignedShort(kNumberItem)};
        else
            fate = {FateOfUses::kDelete};
        KCTamsorDialog::OnOK();
    }
    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item == kReplaceItem || item == kDeleteItem) {
            EnableDlgItem(kNumberItem, item == kReplaceItem);
            EnableDlgItem(kSelectItem, item == kReplaceItem && prompt_ != 0);
        } else if (item == kSelectItem) {
            select();
        }
        return item == kReplaceItem || item == kDeleteItem || item == kSelectItem;
    }
    void select() {
        auto number = int16_t(GetDlgItemUnsignedShort(kNumberItem));
        if (SelectionDialog(dialog().window(), prompt_, nullptr, kind_, kAnyShape, nullptr, &number, {},
                            nullptr, true))
            SetDlgItemUnsignedShort(kNumberItem, uint16_t(number));
    }

    const int16_t kind_;
    const int32_t prompt_;
};

}  // namespace

bool MakeLibDialog(WindowRef parent, std::vector<int16_t>& kinds) {
    static std::vector<int16_t> last_choice;
    std::vector<int16_t> chosen = last_choice;
    if (!LibraryKindsDialog(chosen).DoModal(parent)) return false;
    kinds = last_choice = chosen;
    return true;
}

FateOfUses AskWhatBecomesOfUses(platform::Window* window, int16_t kind, int32_t prompt) {
    UsesDialog dialog(kind, prompt);
    return dialog.DoModal(window) ? dialog.fate : FateOfUses();
}

void TellElementIsUsedInShape() { platform::show_alert(platform::alert(kUsedInShapeAlert)); }
