// Plug-ins open dialogs of their own, and work on their items.
#include <algorithm>
#include <charconv>

#include "app/dialogs/dialog.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/items/typed_items.h"
#include "app/dialogs/timers.h"
#include "app/plugins/call_context.h"
#include "app/plugins/dialogs/open_dialogs.h"
#include "app/plugins/host_table.h"
#include "app/plugins/text_buffer.h"
#include "platform/controls/control.h"

namespace {

// Does the work for an open dialog; 0 without one.
template <class Work>
std::invoke_result_t<Work, EDLG> serve_dialog(void* handle, Work work) {
    return ServePlugIn(PlugInNeeds::kNothing, [&]() -> std::invoke_result_t<Work, EDLG> {
        const EDLG dialog = DialogOfPlugIn(handle);
        return dialog ? work(dialog) : std::invoke_result_t<Work, EDLG>();
    });
}

enum class Holds : uint8_t { kNothing, kState, kText, kValue };

Holds what_holds(EDLG dialog, int16_t item) {
    const ControlRef control = GetDlgItem(dialog, item);
    if (!control) return Holds::kNothing;
    switch (control->kind()) {
        case platform::ItemKind::check:
        case platform::ItemKind::radio:
            return Holds::kState;
        case platform::ItemKind::edit:
        case platform::ItemKind::label:
            return Holds::kText;
        case platform::ItemKind::button:
        case platform::ItemKind::drawn:
        case platform::ItemKind::picture:
            return Holds::kNothing;
        default:
            return Holds::kValue;
    }
}

// 0 unless all of the text is one.
int32_t whole_number(const std::string& text) {
    const size_t first = std::min(text.find_first_not_of(' '), text.size());
    const size_t last = text.find_last_not_of(' ') + 1;
    int32_t number = 0;
    const auto read = std::from_chars(text.data() + first, text.data() + last, number);
    return read.ec == std::errc() && read.ptr == text.data() + last ? number : 0;
}

bool is_unit(int16_t unit) { return unit >= kUserUnit && unit <= kUnitEighthInches; }

}  // namespace

intptr_t PX_Dialog(int16_t number, PXDialogProc* procedure, void*, uint16_t flags, void* data,
                   uint32_t version) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        const int kind = flags & 0xF;
        return OpenPlugInDialog(number, procedure,
                                kind == PX_MODAL_DIALOG    ? PlugInDialogKind::kModal
                                : kind == PX_HIDDEN_DIALOG ? PlugInDialogKind::kHidden
                                                           : PlugInDialogKind::kShown,
                                data, version);
    });
}
int32_t PX_EndDialog(void* handle, uint32_t) {
    return serve_dialog(handle, [](EDLG dialog) { return EndPlugInDialog(dialog), 1; });
}

void* PX_GetDlgCntl(void* handle, int16_t item, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) -> void* { return GetDlgItem(dialog, item); });
}

int32_t PX_GetDlgCntlVal(void* handle, int16_t item, char* text, int16_t size, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) -> int32_t {
        switch (what_holds(dialog, item)) {
            case Holds::kState:
                return IsDlgButtonChecked(dialog, item) == 1;
            case Holds::kText: {
                const std::string words = GetDlgItemText(dialog, item);
                put_text(text, size, words);
                return whole_number(words);
            }
            case Holds::kValue:
                return GetDlgControlValue(dialog, item);
            default:
                return 0;
        }
    });
}
int32_t PX_SetDlgCntlVal(void* handle, int16_t item, const char* text, int32_t value, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) {
        switch (what_holds(dialog, item)) {
            case Holds::kState:
                return CheckDlgButton(dialog, item, int16_t(value)), 1;
            case Holds::kText:
                return SetDlgItemText(dialog, item, text ? text : std::to_string(value)), 1;
            case Holds::kValue:
                return SetDlgControlValue(dialog, item, int16_t(value)), 1;
            default:
                return 0;
        }
    });
}

int32_t PX_GetDlgItemVal(void* handle, int16_t item, int16_t type, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) -> int32_t {
        switch (type) {
            case PX_POPUP_ENTRY:
                return GetTamsorPopupIndex(dialog, item);
            case PX_CHECK_BOX:
                return IsCheckboxChecked(dialog, item);
            case PX_RADIO_BUTTON:
                return IsRadioButtonChecked(dialog, item);
            case PX_NUMBER:
                return GetDlgItemSignedLong(dialog, item);
            case PX_CONTROL_VALUE:
                return GetDlgControlValue(dialog, item);
            case PX_CHECK_BOX_STATE:
                return IsDlgButtonChecked(dialog, item);
            default:
                return 0;
        }
    });
}
int32_t PX_SetDlgItemVal(void* handle, int16_t item, int16_t type, int32_t value, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) {
        switch (type) {
            case PX_POPUP_ENTRY:
                return int32_t(SetTamsorPopupByIndex(dialog, item, value));
            case PX_CHECK_BOX:
            case PX_RADIO_BUTTON:
                return CheckDlgButton(dialog, item, int16_t(value)), 1;
            case PX_NUMBER:
                return SetDlgItemSignedLong(dialog, item, value), 1;
            case PX_CONTROL_VALUE:
                return SetDlgControlValue(dialog, item, int16_t(value)), 1;
            default:
                return 0;
        }
    });
}

int32_t PX_GetDlgString(void* handle, int16_t item, char* text, int16_t size, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) {
        put_text(text, size, GetDlgItemText(dialog, item));
        return int32_t(text && size > 0);
    });
}
int32_t PX_SetDlgString(void* handle, int16_t item, const char* text, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) {
        if (text) SetDlgItemText(dialog, item, std::string_view(text));
        return int32_t(text != nullptr);
    });
}
int32_t PX_GetDlgItemUser(void* handle, int16_t item, int16_t unit, double* length, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) {
        if (!length || !is_unit(unit)) return 0;
        *length = GetDlgItemUser(dialog, item, EUNIT(unit));
        return 1;
    });
}
int32_t PX_SetDlgItemUser(void* handle, int16_t item, int16_t unit, double length, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) {
        if (!is_unit(unit)) return 0;
        SetDlgItemUser(dialog, item, length, EUNIT(unit));
        return 1;
    });
}

int32_t PX_EnableDlgItem(void* handle, int16_t item, int16_t enable, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) { return EnableDlgItem(dialog, item, enable != 0), 1; });
}
int32_t PX_ShowHideDlgItem(void* handle, int16_t item, int16_t show, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) { return ShowHideDlgControl(dialog, item, show != 0), 1; });
}
int32_t PX_SetDlgFocus(void* handle, int16_t item, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) {
        if (!item) KillFocus(dialog);
        return int32_t(SetDlgFocus(dialog, item));
    });
}
int32_t PX_SetTimer(void* handle, int16_t id, uint32_t milliseconds, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) { return int32_t(SetTimer(dialog, id, milliseconds)); });
}
int32_t PX_KillTimer(void* handle, int16_t id, uint32_t) {
    return serve_dialog(handle, [&](EDLG dialog) { return int32_t(KillTimer(dialog, id)); });
}

const HostCalls kDialogCalls([](TamsorFuncs& table) {
    table.PX_Dialog = PX_Dialog;
    table.PX_EndDialog = PX_EndDialog;
    table.PX_GetDlgCntlVal = PX_GetDlgCntlVal;
    table.PX_SetDlgCntlVal = PX_SetDlgCntlVal;
    table.PX_GetDlgItemVal = PX_GetDlgItemVal;
    table.PX_SetDlgItemVal = PX_SetDlgItemVal;
    table.PX_GetDlgString = PX_GetDlgString;
    table.PX_SetDlgString = PX_SetDlgString;
    table.PX_GetDlgItemUser = PX_GetDlgItemUser;
    table.PX_SetDlgItemUser = PX_SetDlgItemUser;
    table.PX_EnableDlgItem = PX_EnableDlgItem;
    table.PX_ShowHideDlgItem = PX_ShowHideDlgItem;
    table.PX_SetDlgFocus = PX_SetDlgFocus;
    table.PX_SetTimer = PX_SetTimer;
    table.PX_KillTimer = PX_KillTimer;
});
