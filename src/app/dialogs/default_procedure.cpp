#include "app/dialogs/default_procedure.h"

#include <utility>

#include "app/dialogs/display.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/record.h"
#include "platform/controls/control.h"
#include "platform/event.h"

namespace {

using platform::Event;
using platform::ItemKind;

// Has the event at hand press this item, if it can be pressed.
void hit(TMXDLGSTUFF& dialog, int16_t item) {
    platform::Control* control = GetDlgItem(dialog.handle, item);
    if (!control || !control->enabled() || !control->visible()) return;
    dialog.item_hit = item;
    control->flash();
}

// On a button Return presses this one; anywhere else the one that the dialog names.
int16_t button_for_return(TMXDLGSTUFF& dialog) {
    const int16_t focused = GetFocusItem(dialog.handle);
    const platform::Control* control = GetDlgItem(dialog.handle, focused);
    if (control && control->kind() == ItemKind::button) return focused;
    return int16_t(CallDlgProc(&dialog, MAC_SPECIFIC, MC_GET_DEFPUSHBUTTON, 0));
}

// Cancel; in a dialog of a single button, that one.
int16_t button_for_escape(EDLG dialog) {
    int16_t only = GetCancelButton(dialog);
    for (int16_t item = only ? 0 : GetNumDlgItems(dialog); item > 0; --item) {
        const platform::Control* control = GetDlgItem(dialog, item);
        const bool button = control && control->kind() == ItemKind::button && control->visible();
        if (button && std::exchange(only, item)) return 0;
    }
    return only;
}

intptr_t key_down(TMXDLGSTUFF& dialog, intptr_t key, const Event& event) {
    const EDLG handle = dialog.handle;
    platform::Control* focused = GetDlgItem(handle, GetFocusItem(handle));
    // Painted items say whether they want keys. The others get theirs from the toolkit when we answer 0.
    const bool painted = focused && focused->kind() == ItemKind::drawn;
    const bool wants = painted && SendCntlMessage(focused, WM_GETDLGCODE, 0, 0) & kWantsAllKeys;
    const bool taken = wants && SendCntlMessage(focused, WM_KEYDOWN, key, reinterpret_cast<intptr_t>(&event));
    const auto offer = [&](intptr_t character) {
        return CallDlgProc(&dialog, WM_CHAR, character, 0) || SendCntlMessage(focused, WM_CHAR, character, 0);
    };

    switch (key) {
        case platform::kReturnKey:
        case platform::kEnterKey:
            if (taken || offer(platform::kReturnKey)) return 1;
            if (focused && focused->keeps_return()) return 0;
            hit(dialog, button_for_return(dialog));
            return 1;
        case platform::kEscapeKey:
            hit(dialog, button_for_escape(handle));
            return 1;
        case platform::kTabKey:
            if (!taken) ProcessTabKey(handle, event.shift());
            return 1;
        case platform::kHomeKey:
        case platform::kEndKey:
        case platform::kBackspaceKey:
        case platform::kDeleteKey:
        case platform::kPageUpKey:
        case platform::kPageDownKey:
        case platform::kLeftKey:
        case platform::kRightKey:
        case platform::kUpKey:
        case platform::kDownKey:
            return taken;
        case '.':
            if (event.command()) {
                hit(dialog, button_for_escape(handle));
                return 1;
            }
            break;
        default:
            break;
    }
    return taken || (event.character && offer(event.character)) || wants;
}

intptr_t mac_specific(TMXDLGSTUFF& dialog, intptr_t code) {
    const int16_t count = GetNumDlgItems(dialog.handle);
    switch (code) {
        case MC_PRE_DESTROY:
            for (int16_t item = 1; item <= count; ++item)
                SendDlgItemMessage(dialog.handle, item, MAC_SPECIFIC, MC_PRE_DESTROY, 0);
            return 1;
        case MC_GET_DEFPUSHBUTTON:
            for (int16_t item = 1; item <= count; ++item)
                if (const platform::Control* control = GetDlgItem(dialog.handle, item);
                    control && control->is_default())
                    return item;
            return count > 0;
        default:
            return 0;
    }
}

// Message words say where the mouse is in the dialog; the item wants it from its own corner.
intptr_t ask_for_cursor(ControlRef control, intptr_t place) {
    if (!control) return 0;
    const platform::Rect own = control->bounds();
    return SendCntlMessage(control, WM_SETCURSOR, reinterpret_cast<intptr_t>(control),
                           pack_words(low_word(place) - int(own.left), high_word(place) - int(own.top)));
}

}  // namespace

intptr_t DefDlgProc(EDLG handle, unsigned message, intptr_t wParam, intptr_t lParam) {
    TMXDLGSTUFF* dialog = FindTmxDlgStuff(handle);
    if (!dialog) return 0;
    switch (message) {
        case WM_SIZE:
        case WM_ACTIVATE:
            return 1;  // the toolkit has done it all
        case WM_CLOSE:
            if (const int16_t button = button_for_escape(handle)) CallDlgProc(dialog, WM_COMMAND, button, 0);
            return 1;
        case WM_SYSCOMMAND:
            return wParam == SC_CLOSE ? CallDlgProc(dialog, WM_CLOSE, 0, 0) : 1;
        case WM_SETCURSOR:
            return ask_for_cursor(reinterpret_cast<ControlRef>(wParam), lParam);
        case WM_KEYDOWN:
            return key_down(*dialog, wParam, *reinterpret_cast<const Event*>(lParam));
        case MAC_SPECIFIC:
            return mac_specific(*dialog, wParam);
        default:
            return 0;
    }
}

intptr_t GenericCallBack(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam, void*) {
    constexpr int kOk = 1, kCancel = 2;
    if (message == WM_INITDIALOG) return 1;
    if (message != WM_COMMAND) return 0;
    const platform::Control* control = GetDlgItem(dialog, int16_t(wParam));
    if (lParam != kItemHit || (control && control->kind() != ItemKind::button)) return 0;
    const bool ends = wParam == kOk || wParam == kCancel || (control && GetCancelButton(dialog));
    if (ends) TamsorEndDialogInt(dialog, int(wParam));
    return ends;
}

void ProcessTabKey(EDLG dialog, bool backwards) {
    if (backwards)
        FocusPrevItem(dialog);
    else
        FocusNextItem(dialog);
}
