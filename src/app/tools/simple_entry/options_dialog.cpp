#include "app/tools/simple_entry/options_dialog.h"

#include <cwctype>

#include "app/dialogs/messages.h"
#include "app/settings/command_table.h"
#include "app/tools/simple_entry/options.h"
#include "platform/event.h"

namespace {

constexpr int16_t kUsesCaretBox = 8, kSelectsBox = 9, kSelectsOnTablatureBox = 10, kKeyTablePopup = 11;
constexpr int16_t kKeyPromptItem = 3;

constexpr std::pair<int16_t, bool*> kOptionBoxes[] = {
    {3, &sECheckExtraNotes},
    {4, &gSimpleAutoAddMeasures},
    {5, &gSimpleFillWithRests},
    {6, &gSimpleLaunchLayerMidMeas},
    {7, &playNoteOnEntry},
    {kUsesCaretBox, &gUseSimpleEntryCarat},
    {kSelectsBox, &gSimpleSelectOnEntry},
    {kSelectsOnTablatureBox, &gSimpleSelectTabOnEntry},
};

}  // namespace

bool KCSimpleOptionsDialog::OnInitDialog() {
    for (const auto& [box, option] : kOptionBoxes) CheckDlgButton(box, *option);
    UpdateDependencies();
    BuildKeyshortsPopup();
    return true;
}

void KCSimpleOptionsDialog::UpdateDependencies() {
    for (const int16_t box : {kSelectsBox, kSelectsOnTablatureBox})
        EnableDlgItem(box, !IsCheckboxChecked(kUsesCaretBox));
}

// Each entry stands for its table's number.
void KCSimpleOptionsDialog::BuildKeyshortsPopup() {
    shortcutPopup.Init(dialog(), kKeyTablePopup);
    shortcutPopup.Clear();
    for (int32_t number = 1;; ++number) {
        KCCommandTable table;
        if (!table.Load(number, number == 1)) break;
        shortcutPopup.Add(table.GetName(), number);
    }
    shortcutPopup.Sort(1, UPopupValueMenu::kByText);
    shortcutPopup.SetByValue(shortcutPopup.valueToIndex(KCCommandTable::activeTableNumber)
                                 ? KCCommandTable::activeTableNumber
                                 : 1);
}

intptr_t KCSimpleOptionsDialog::OnWM_COMMAND(int item, int, intptr_t, intptr_t) {
    if (item == kUsesCaretBox) UpdateDependencies();
    return item == kUsesCaretBox || item == kKeyTablePopup;
}

void KCSimpleOptionsDialog::OnOK() {
    for (const auto& [box, option] : kOptionBoxes) *option = IsCheckboxChecked(box);
    KCCommandTable::activeTableNumber = shortcutPopup.GetData();
    gCommandTable.Clear();
    gCommandTable.Load(KCCommandTable::activeTableNumber, true);
    KCTamsorDialog::OnOK();
}

bool KCSimpleWaitforKeyDlg::OnInitDialog() {
    SetDlgItemText(kKeyPromptItem, prompt_);
    return true;
}

intptr_t KCSimpleWaitforKeyDlg::OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) {
    if (message != WM_KEYDOWN) return KCTamsorDialog::OnMSG(message, wParam, lParam);
    OnKeyDown(*reinterpret_cast<const platform::Event*>(lParam));
    return 1;
}

void KCSimpleWaitforKeyDlg::OnKeyDown(const platform::Event& key) {
    if (key.key == platform::kNoKey && !key.character) return;  // only a modifier so far
    character = key.character;
    capital = char32_t(std::towupper(character));
    option = key.option(), shift = key.shift(), caps_lock = key.modifiers & platform::kCapsLock;
    key.key == platform::kEscapeKey ? OnCancel() : OnOK();
}
