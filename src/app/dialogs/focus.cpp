#include "app/dialogs/focus.h"

#include "app/dialogs/items/items.h"
#include "platform/controls/form.h"
#include "platform/windows/windows.h"

namespace {

int16_t neighbour(EDLG dialog, int16_t from, bool backwards) {
    const platform::Form* form = dialog.form();
    const platform::Control* next = form ? form->neighbour(form->item(from), backwards) : nullptr;
    return next ? next->number() : 0;
}

bool may_lose_focus(EDLG dialog) {
    const platform::Form* form = dialog.form();
    if (!form || !form->focused() || !form->may_move_focus) return true;
    return form->may_move_focus(form->focused(), nullptr);
}

}  // namespace

bool SetDlgFocus(EDLG dialog, int16_t item) {
    if (item == kNextItem) return FocusNextItem(dialog);
    if (item == kPreviousItem) return FocusPrevItem(dialog);
    if (item == 0) return may_lose_focus(dialog) && (KillFocus(dialog), true);
    platform::Control* control = GetDlgItem(dialog, item);
    return control && control->take_focus();
}

bool FocusNextItem(EDLG dialog) {
    platform::Form* form = dialog.form();
    platform::Control* next = form ? form->neighbour(form->focused(), false) : nullptr;
    return next && next->take_focus();
}

bool FocusPrevItem(EDLG dialog) {
    platform::Form* form = dialog.form();
    platform::Control* previous = form ? form->neighbour(form->focused(), true) : nullptr;
    return previous && previous->take_focus();
}

void KillFocus(EDLG dialog) {
    if (platform::Form* form = dialog.form()) form->drop_focus();
}

ControlRef GetFocus() {
    const platform::Form* form = EDLG(platform::active_window()).form();
    return form ? form->focused() : nullptr;
}

void SetFocus(ControlRef control) {
    if (control)
        control->take_focus();
    else
        KillFocus(EDLG(platform::active_window()));
}

int16_t GetFocusItem(EDLG dialog) {
    const platform::Form* form = dialog.form();
    return form && form->focused() ? form->focused()->number() : 0;
}

bool IsDlgItemFocused(EDLG dialog, int16_t item) { return item > 0 && GetFocusItem(dialog) == item; }

int16_t FindFocusableItemNext(EDLG dialog, int16_t from) { return neighbour(dialog, from, false); }
int16_t FindFocusableItemPrev(EDLG dialog, int16_t from) { return neighbour(dialog, from, true); }
