#include "app/dialogs/events.h"

#include "app/dialogs/caret.h"
#include "app/dialogs/display.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/menus.h"
#include "app/dialogs/record.h"
#include "platform/controls/form.h"
#include "platform/event.h"
#include "platform/windows/windows.h"

namespace {

using platform::Act;
using platform::Control;
using platform::Event;

void step(TMXDLGSTUFF& dialog, const Control& control, ScrollCode code) {
    if (control.kind() == platform::ItemKind::spinner) {
        CallDlgProc(&dialog, WM_SPIN, reinterpret_cast<intptr_t>(&control),
                    pack_words(code == kLineUp ? kSpinUp : kSpinDown, control.number()));
        return;
    }
    const bool upright = control.bounds().height() >= control.bounds().width();
    CallDlgProc(&dialog, upright ? WM_VSCROLL : WM_HSCROLL, code,
                pack_words(code == kThumbPosition ? control.wanted_value() : 0, control.number()));
}

void act_on(TMXDLGSTUFF& dialog, const Control& control, Act act) {
    if (!control.number()) return;
    const auto notify = [&](int code) {
        CallDlgProc(&dialog, WM_COMMAND, control.number(), pack_words(0, code));
    };
    switch (act) {
        case Act::pressed:
            return void(ProcessDlgItemHit(dialog, control.number()));
        case Act::typed:
            return notify(kItemHit);
        case Act::double_clicked:
            return notify(control.kind() == platform::ItemKind::radio ? kButtonClickedAgain : kDoubleClicked);
        case Act::opening:
            return notify(kPopupOpens);
        case Act::step_up:
            return step(dialog, control, kLineUp);
        case Act::step_down:
            return step(dialog, control, kLineDown);
        case Act::page_up:
            return step(dialog, control, kPageUp);
        case Act::page_down:
            return step(dialog, control, kPageDown);
        case Act::dragged:
            return step(dialog, control, kThumbPosition);
    }
}

// Answers whether the dialog keeps the key from the item that has the focus.
bool take_key(TMXDLGSTUFF& dialog, const Event& event) {
    if (event.command() && do_menu_keys(dialog, event)) return true;
    // Other commands of the Ctrl key belong to the field, then to the main window's menus.
    const bool answers =
        dialog.modal && (event.key == platform::kReturnKey || event.key == platform::kEnterKey ||
                         event.key == platform::kEscapeKey);
    if (event.command() && event.key != '.' && !answers && !(dialog.wanted & MC_MS_DEAD_CMD_KEYS))
        return false;
    dialog.item_hit = 0;
    const bool handled = CallDlgProc(&dialog, WM_KEYDOWN, event.key, reinterpret_cast<intptr_t>(&event));
    const int16_t hit = std::exchange(dialog.item_hit, int16_t(0));
    if (hit > 0 && !dialog.ended) ProcessDlgItemHit(dialog, hit);
    return handled;
}

// What a dialog has asked to hear before an item gets a click; true keeps it from the item.
bool announce_press(TMXDLGSTUFF& dialog, Control& control, const Event& event) {
    const intptr_t place = pack_words(int(event.point.x), int(event.point.y));
    const int16_t item = control.number();
    if (dialog.wanted & MC_MS_ALL_CLICKS &&
        CallDlgProc(&dialog, WM_LBUTTONDOWN, reinterpret_cast<intptr_t>(&event), place))
        return true;
    if (dialog.wanted & MC_MS_PARENTNOTIFY) CallDlgProc(&dialog, WM_PARENTNOTIFY, WM_LBUTTONDOWN, place);
    if (dialog.wanted & MC_MS_CAN_HAVE_FOCUS && CallDlgProc(&dialog, MAC_SPECIFIC, MC_CAN_HAVE_FOCUS, item)) {
        Control* wanting = GetDlgItem(dialog.handle, item);
        if (wanting) wanting->set_takes_focus(true);
        return !wanting || !wanting->take_focus();
    }
    return false;
}

bool is_told_of_focus(const Control& control) {
    return control.number() &&
           (control.kind() == platform::ItemKind::edit || control.kind() == platform::ItemKind::drawn);
}

void move_focus(TMXDLGSTUFF& dialog, Control* from, Control* to) {
    if (from && is_told_of_focus(*from)) {
        CallDlgProc(&dialog, WM_COMMAND, from->number(), pack_words(0, kLostFocus));
        SendCntlMessage(from, WM_KILLFOCUS, 0, 0);
    }
    if (from) DestroyCaret();
    if (to && is_told_of_focus(*to)) {
        CallDlgProc(&dialog, WM_COMMAND, to->number(), pack_words(0, kGotFocus));
        SendCntlMessage(to, WM_SETFOCUS, 0, 0);
    }
}

bool may_move_focus(TMXDLGSTUFF& dialog, const Control* from, const Control* to) {
    if (!(dialog.wanted & MC_MS_VALIDATION)) return true;
    const intptr_t items = pack_words(to ? to->number() : 0, from ? from->number() : 0);
    return CallDlgProc(&dialog, MAC_SPECIFIC, MC_DONT_LOSE_FOCUS, items) == 0;
}

// The dialog hears of it first, then the item below the mouse.
void turn_wheel(TMXDLGSTUFF& dialog, int16_t item, ScrollCode code) {
    if (CallDlgProc(&dialog, WM_VSCROLL, code, pack_words(0, item))) return;
    if (DlgItem* record = dialog.GetDlgItemPtr(item))
        record->DlgItemProc(dialog.handle, WM_VSCROLL, code, pack_words(0, item));
}

// Calls with the dialog, which lives until the call is over; nothing happens when it is gone.
template <class Call>
auto with(EDLG handle, Call call) -> decltype(call(std::declval<TMXDLGSTUFF&>())) {
    TMXDLGSTUFF* dialog = FindTmxDlgStuff(handle);
    if (!dialog) return decltype(call(*dialog))();
    const DialogUse use(*dialog);
    return call(*dialog);
}

}  // namespace

void listen_to(TMXDLGSTUFF& listener) {
    const EDLG handle = listener.handle;
    platform::Form& form = *handle.form();
    form.on_act = [handle](Control& control, Act act) {
        with(handle, [&](TMXDLGSTUFF& dialog) { act_on(dialog, control, act); });
    };
    form.on_key = [handle](const Event& event) {
        return with(handle, [&](TMXDLGSTUFF& dialog) { return take_key(dialog, event); });
    };
    form.on_focus = [handle](Control* from, Control* to) {
        with(handle, [&](TMXDLGSTUFF& dialog) { move_focus(dialog, from, to); });
    };
    form.may_move_focus = [handle](const Control* from, const Control* to) {
        return with(handle, [&](TMXDLGSTUFF& dialog) { return may_move_focus(dialog, from, to); });
    };
    form.on_press = [handle](Control& control, const Event& event) {
        return with(handle, [&](TMXDLGSTUFF& dialog) { return announce_press(dialog, control, event); });
    };
    form.on_mouse = [handle](const Event& event) {
        const intptr_t place = pack_words(int(event.point.x), int(event.point.y));
        SendDlgMessage(handle, WM_LBUTTONDOWN, reinterpret_cast<intptr_t>(&event), place);
    };
    form.on_wheel = [handle](Control* below, bool down) {
        with(handle,
             [&](TMXDLGSTUFF& dialog) { turn_wheel(dialog, GetCntlID(below), down ? kLineDown : kLineUp); });
    };
    form.on_show = [handle](bool shown) { SendDlgMessage(handle, WM_SHOWWINDOW, shown, 0); };
    form.on_resize = [handle](double width, double height) {
        SendDlgMessage(handle, WM_SIZE, 0, pack_words(int(width), int(height)));
    };

    platform::Window& window = *listener.window;
    window.on_activate = [handle](bool active) { SendDlgMessage(handle, WM_ACTIVATE, active, 0); };
    window.on_close = [handle, floating = listener.floating] {
        if (!floating) SendDlgMessage(handle, WM_SYSCOMMAND, SC_CLOSE, 0);
        return floating;
    };
}
