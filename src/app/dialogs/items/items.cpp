#include "app/dialogs/items/items.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <limits>

#include "app/dialogs/display.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/record.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/edit.h"
#include "platform/controls/form.h"
#include "platform/texts.h"

using platform::ItemKind;

namespace {

template <class Number>
Number nearest(int64_t number, int64_t most = std::numeric_limits<Number>::max()) {
    return Number(std::clamp<int64_t>(number, std::numeric_limits<Number>::min(), most));
}

int64_t whole_number(EDLG dialog, int16_t item) {
    return std::strtoll(GetDlgItemText(dialog, item).c_str(), nullptr, 10);
}

bool is_radio(const platform::Control* control) { return control && control->kind() == ItemKind::radio; }

// After an item was disabled or hidden: the keys may have been with it, or with an item in it.
void hand_on_focus(EDLG dialog) {
    const platform::Form* form = dialog.form();
    const platform::Control* focused = form ? form->focused() : nullptr;
    if (!focused || (focused->enabled() && focused->visible())) return;
    if (!FocusNextItem(dialog)) KillFocus(dialog);
}

}  // namespace

ControlRef GetDlgItem(EDLG dialog, int16_t item) {
    const platform::Form* form = dialog.form();
    return form ? form->item(item) : nullptr;
}

int16_t GetNumDlgItems(EDLG dialog) {
    const platform::Form* form = dialog.form();
    return form ? form->item_count() : -1;
}

int16_t GetCntlID(ControlRef control) { return control ? control->number() : 0; }
EDLG GetCntlParent(ControlRef control) { return control ? EDLG(control->form()) : kNullEDLG; }
WindowRef GetCntlParentEWND(ControlRef control) { return GetCntlParent(control).window(); }

ControlRef GetControlRect(EDLG dialog, int16_t item, EHRECT& rect) {
    ControlRef control = GetDlgItem(dialog, item);
    if (!control) return nullptr;
    rect = device_rect(control->bounds());
    return control;
}

int16_t FindDlgItem(EDLG dialog, EHPOINT place, bool enabled_only) {
    for (int16_t item = 1, last = GetNumDlgItems(dialog); item <= last; ++item) {
        const platform::Control* control = GetDlgItem(dialog, item);
        if (!control || !control->visible() || control->kind() == ItemKind::group) continue;
        if (control->bounds().contains({double(place.h), double(place.v)}) &&
            (control->enabled() || !enabled_only))
            return item;
    }
    return 0;
}

void FlashButton(EDLG dialog, int16_t item) {
    if (platform::Control* control = GetDlgItem(dialog, item)) control->flash();
}

std::string GetDlgItemText(EDLG dialog, int16_t item) {
    const platform::Control* control = GetDlgItem(dialog, item);
    return control ? control->text() : std::string();
}

int16_t GetDlgItemText(EDLG dialog, int16_t item, char* text, int16_t size) {
    const std::string whole = GetDlgItemText(dialog, item);
    if (!text) return nearest<int16_t>(int64_t(whole.size()));
    if (size <= 0) return 0;
    const std::string_view fitting = platform::cut_text(whole, size_t(size - 1));
    text[fitting.copy(text, fitting.size())] = '\0';
    return int16_t(fitting.size());
}

int16_t GetDlgItemTextLength(EDLG dialog, int16_t item) { return GetDlgItemText(dialog, item, nullptr, 0); }

void SetDlgItemText(EDLG dialog, int16_t item, std::string_view text) {
    platform::Control* control = GetDlgItem(dialog, item);
    if (!control) return;
    auto* field = dynamic_cast<platform::EditControl*>(control);
    const bool has_keys = field && field->has_focus();
    if (has_keys && field->text() == text) return;  // a person may be typing it
    control->set_text(std::string(text));
    if (has_keys) field->select_all();
}

void SetDlgItemText(EDLG dialog, int16_t item, int32_t text_id) {
    SetDlgItemText(dialog, item, std::string_view(text_id ? HardGetString(text_id) : std::string()));
}

void SetDlgItemBlank(EDLG dialog, int16_t item) { SetDlgItemText(dialog, item, ""); }
bool IsDlgItemBlank(EDLG dialog, int16_t item) { return GetDlgItemText(dialog, item).empty(); }

int16_t GetDlgItemSignedShort(EDLG dialog, int16_t item) {
    return nearest<int16_t>(whole_number(dialog, item));
}
uint16_t GetDlgItemUnsignedShort(EDLG dialog, int16_t item) {
    return nearest<uint16_t>(whole_number(dialog, item), std::numeric_limits<int16_t>::max());
}
int32_t GetDlgItemSignedLong(EDLG dialog, int16_t item) {
    return nearest<int32_t>(whole_number(dialog, item));
}
uint32_t GetDlgItemUnsignedLong(EDLG dialog, int16_t item) {
    return nearest<uint32_t>(whole_number(dialog, item));
}

double GetDlgItemFloat(EDLG dialog, int16_t item) {
    std::string text = GetDlgItemText(dialog, item);
    const double number = std::strtod(LocalToDecimal(text).c_str(), nullptr);
    return std::isfinite(number) ? number : 0;  // the words "infinity" and "nan" are no numbers to a person
}

void SetDlgItemSignedShort(EDLG dialog, int16_t item, int16_t number) {
    SetDlgItemText(dialog, item, std::to_string(number));
}
void SetDlgItemUnsignedShort(EDLG dialog, int16_t item, uint16_t number) {
    SetDlgItemText(dialog, item, std::to_string(number));
}
void SetDlgItemSignedLong(EDLG dialog, int16_t item, int32_t number) {
    SetDlgItemText(dialog, item, std::to_string(number));
}
void SetDlgItemUnsignedLong(EDLG dialog, int16_t item, uint32_t number) {
    SetDlgItemText(dialog, item, std::to_string(number));
}

void SetDlgItemFloat(EDLG dialog, int16_t item, double number, int16_t decimals) {
    char digits[340];  // the largest double has 309 before its point
    std::snprintf(digits, sizeof digits, "%.*f", std::clamp<int>(decimals, 0, 15), number);
    std::string text = digits;
    SetDlgItemText(dialog, item, std::string_view(DecimalToLocal(text)));
}

int16_t GetDlgControlValue(EDLG dialog, int16_t item) {
    const platform::Control* control = GetDlgItem(dialog, item);
    return control ? nearest<int16_t>(control->value()) : int16_t(0);
}

void SetDlgControlValue(EDLG dialog, int16_t item, int16_t value) {
    if (platform::Control* control = GetDlgItem(dialog, item)) control->set_value(value);
}

void CheckDlgButton(EDLG dialog, int16_t item, int16_t state) {
    platform::Control* control = GetDlgItem(dialog, item);
    if (control && control->kind() == ItemKind::drawn)
        SendCntlMessage(control, WM_SETCHECK, state, 0);
    else if (control)
        control->set_value(state < 0 ? 1 : state);
}

void SetDlgButton(EDLG dialog, int16_t item) { CheckDlgButton(dialog, item, 1); }
void ResetDlgButton(EDLG dialog, int16_t item) { CheckDlgButton(dialog, item, 0); }

int16_t ChangeButton(EDLG dialog, int16_t on, int16_t off) {
    ResetDlgButton(dialog, off);
    SetDlgButton(dialog, on);
    return on;
}

int16_t IsDlgButtonChecked(EDLG dialog, int16_t item) {
    platform::Control* control = GetDlgItem(dialog, item);
    if (control && control->kind() == ItemKind::drawn)
        return int16_t(SendCntlMessage(control, WM_GETCHECK, 0, 0));
    return GetDlgControlValue(dialog, item);
}

bool IsCheckboxChecked(EDLG dialog, int16_t item) { return IsDlgButtonChecked(dialog, item) != 0; }
bool IsRadioButtonChecked(EDLG dialog, int16_t item) { return IsDlgButtonChecked(dialog, item) != 0; }

bool ToggleButton(EDLG dialog, int16_t item) {
    platform::Control* control = GetDlgItem(dialog, item);
    if (!control) return false;
    control->set_value(control->value() < control->most() ? control->value() + 1 : control->least());
    return control->value() != 0;
}

void SetCheckBoxIs3State(EDLG dialog, int16_t item, bool three_states) {
    if (platform::Control* control = GetDlgItem(dialog, item)) control->set_range(0, three_states ? 2 : 1);
}

void CheckRadioButton(EDLG dialog, int16_t first, int16_t last, int16_t on) {
    for (int item = first; item <= last; ++item)
        if (platform::Control* control = GetDlgItem(dialog, int16_t(item)); is_radio(control))
            control->set_value(item == on);
}

int16_t WhichRadioIsChecked(EDLG dialog, int16_t first, int16_t last) {
    if (last == 0) {
        const TMXDLGSTUFF* record = FindTmxDlgStuff(dialog);
        return record ? record->WhichRadioIsChecked(first) : int16_t(0);
    }
    for (int item = first; item <= last; ++item)
        if (const platform::Control* control = GetDlgItem(dialog, int16_t(item));
            is_radio(control) && control->value())
            return int16_t(item);
    return 0;
}

void SetSpinControlMin(EDLG dialog, int16_t item, int16_t least) {
    if (platform::Control* control = GetDlgItem(dialog, item)) control->set_range(least, control->most());
}
void SetSpinControlMax(EDLG dialog, int16_t item, int16_t most) {
    if (platform::Control* control = GetDlgItem(dialog, item)) control->set_range(control->least(), most);
}
void SetSpinControlRange(EDLG dialog, int16_t item, int16_t least, int16_t most) {
    if (platform::Control* control = GetDlgItem(dialog, item)) control->set_range(least, most);
}
void SetSpinControlValue(EDLG dialog, int16_t item, int16_t value) {
    SetDlgControlValue(dialog, item, value);
}

int16_t GetScrollPos(ControlRef bar) { return bar ? nearest<int16_t>(bar->value()) : int16_t(0); }
void SetScrollPos(ControlRef bar, int16_t position) {
    if (bar) bar->set_value(position);
}
void GetScrollRange(ControlRef bar, int& least, int& most) {
    least = bar ? bar->least() : 0;
    most = bar ? bar->most() : 0;
}
void SetScrollRange(ControlRef bar, int16_t least, int16_t most) {
    if (bar) bar->set_range(least, most);
}

void EnableDlgItem(EDLG dialog, int16_t item, bool enable) {
    platform::Control* control = GetDlgItem(dialog, item);
    if (!control) return;
    const bool changes = control->enabled() != enable;
    control->set_enabled(enable);  // also in a disabled group, for when that is enabled again
    hand_on_focus(dialog);
    if (changes) SendCntlMessage(control, WM_ENABLE, enable, 0);
}

void EnableDlgControl(EDLG dialog, int16_t item) { EnableDlgItem(dialog, item, true); }
void DisableDlgControl(EDLG dialog, int16_t item) { EnableDlgItem(dialog, item, false); }
bool IsDlgItemEnabled(EDLG dialog, int16_t item) { return IsEControlEnabled(GetDlgItem(dialog, item)); }

void ShowHideDlgControl(EDLG dialog, int16_t item, bool show) {
    platform::Control* control = GetDlgItem(dialog, item);
    if (!control) return;
    control->set_visible(show);
    hand_on_focus(dialog);
}

void ShowDlgControl(EDLG dialog, int16_t item) { ShowHideDlgControl(dialog, item, true); }
void HideDlgControl(EDLG dialog, int16_t item) { ShowHideDlgControl(dialog, item, false); }
bool IsDlgItemVisible(EDLG dialog, int16_t item) { return IsEControlVisible(GetDlgItem(dialog, item)); }
bool IsEControlEnabled(ControlRef control) { return control && control->enabled(); }
bool IsEControlVisible(ControlRef control) { return control && control->visible(); }

bool IsDlgItemEditText(EDLG dialog, int16_t item) {
    const platform::Control* control = GetDlgItem(dialog, item);
    return control && control->kind() == ItemKind::edit;
}

void SelectDlgText(EDLG dialog, int16_t item, int16_t start, int16_t end) {
    auto* edit = item_as<platform::EditControl>(dialog, item);
    if (edit && edit->take_focus()) edit->select({start, end});
}
