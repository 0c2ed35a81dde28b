#include "app/dialogs/dialog.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "app/dialogs/answers.h"
#include "app/dialogs/default_procedure.h"
#include "app/dialogs/display.h"
#include "app/dialogs/events.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/menus.h"
#include "app/dialogs/record.h"
#include "platform/controls/docked.h"
#include "platform/controls/form.h"
#include "platform/event_loop.h"
#include "platform/files/resources.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"
#include "platform/windows/auto_dismiss.h"
#include "platform/windows/main_window.h"
#include "platform/windows/windows.h"

namespace {

std::vector<std::unique_ptr<TMXDLGSTUFF>> open_dialogs;

// Tells the dialog that it goes and takes it away; its record is no more afterwards.
void dispose(TMXDLGSTUFF& dialog) {
    ++dialog.uses;
    platform::guarded([&] { CallDlgProc(&dialog, MAC_SPECIFIC, MC_PRE_DESTROY, 0); });
    platform::guarded([&] { CallDlgProc(&dialog, WM_DESTROY, 0, 0); });
    platform::guarded([&] { end_displays(dialog.handle, 1, GetNumDlgItems(dialog.handle)); });
    dialog.handle.form()->retire();
    dialog.handle = kNullEDLG;
    dialog.window->hide();
    // Its window may be in the middle of an event.
    platform::post([window = std::shared_ptr<platform::Window>(std::move(dialog.window))] {});
    std::erase_if(open_dialogs, [&](const auto& open) { return open.get() == &dialog; });
}

void centre(platform::Window& window, const platform::Rect& over) {
    const platform::Rect own = window.frame();
    // One that is larger keeps its title bar within reach.
    window.move_to({over.left + std::max(over.width() - own.width(), 0.0) / 2,
                    over.top + std::max(over.height() - own.height(), 0.0) / 2});
}

// The button that the dialog names for Return looks like it.
void mark_default_button(TMXDLGSTUFF& dialog) {
    const intptr_t button = CallDlgProc(&dialog, MAC_SPECIFIC, MC_GET_DEFPUSHBUTTON, 0);
    for (int16_t item = GetNumDlgItems(dialog.handle); item > 0; --item)
        if (platform::Control* control = GetDlgItem(dialog.handle, item))
            control->set_default(item == button);
}

// Nothing in a palette ends it.
intptr_t leave_all_to_the_layer(EDLG, unsigned, intptr_t, intptr_t, void*) { return 0; }

// A dialog whose procedure fails while it is set up goes again.
class SettingUp {
public:
    explicit SettingUp(TMXDLGSTUFF& dialog) : dialog_(dialog) {}
    ~SettingUp() {
        if (!done) dialog_.ended = true, dialog_.modal = false;
    }
    bool done = false;

private:
    TMXDLGSTUFF& dialog_;
};

// Builds the dialog and has it set itself up; the null handle when it is missing.
EDLG open(int id, DialogProcedure procedure, WindowRef parent, void* data, int16_t palette, bool modal,
          const platform::ResourceBlock* resources) {
    const int kind = palette ? palette : modal ? platform::kDialogWindow : int(platform::kFirstModeless);
    std::unique_ptr<platform::Window> window;
    {
        std::optional<platform::AddedResources> lent;
        if (resources) lent.emplace(*resources);
        window = GetDoduviDialog(int16_t(id), int16_t(kind));
    }
    if (!window) {
        platform::Alert missing = platform::alert(29101, {id});
        missing.over = parent;
        platform::show_alert(missing);
        return kNullEDLG;
    }
    TMXDLGSTUFF& dialog = *open_dialogs.emplace_back(std::make_unique<TMXDLGSTUFF>());
    dialog.id = int16_t(id);
    dialog.procedure = procedure ? procedure : palette ? leave_all_to_the_layer : GenericCallBack;
    dialog.data = data;
    dialog.modal = modal;
    dialog.floating = palette != 0;
    dialog.handle = EDLG(window.get());
    dialog.window = std::move(window);
    dialog.window->set_modal(modal);
    if (dialog.floating) platform::settle_in_dock(*dialog.handle.form());
    listen_to(dialog);
    show_menus(dialog);

    const EDLG handle = dialog.handle;
    const DialogUse use(dialog);
    SettingUp setting_up(dialog);
    if (resources) dialog.wanted = 0;  // plug-ins turn their boxes and radio buttons themselves
    uint32_t wanted = dialog.wanted;
    if (CallDlgProc(&dialog, MAC_SPECIFIC, MC_MESSAGES_WANTED, reinterpret_cast<intptr_t>(&wanted)))
        dialog.wanted = wanted;
    dialog.AppendDlgItemList(1);
    mark_default_button(dialog);
    if (CallDlgProc(&dialog, WM_INITDIALOG, 0, reinterpret_cast<intptr_t>(data)) && !dialog.ended)
        if (platform::Control* first = handle.form()->first()) first->take_focus();
    setting_up.done = true;
    if (dialog.ended || dialog.floating) return handle;
    handle.form()->fit_window();
    if (parent || platform::front_document())
        centre(*dialog.window, parent ? parent->frame() : platform::MainWindow::the()->document_area());
    dialog.window->show();
    return handle;
}

int16_t standing_button(EDLG dialog) {
    const platform::Control* item = dialog.form()->item(int16_t(platform::standing_answer()));
    return item && item->kind() == platform::ItemKind::button ? item->number() : int16_t(0);
}

}  // namespace

TMXDLGSTUFF::TMXDLGSTUFF() = default;
TMXDLGSTUFF::~TMXDLGSTUFF() = default;

DialogUse::~DialogUse() {
    // A modal one is disposed of by its loop.
    if (--dialog_.uses == 0 && dialog_.ended && !dialog_.modal) dispose(dialog_);
}

TMXDLGSTUFF* FindTmxDlgStuff(EDLG handle) {
    if (handle == kNullEDLG) return nullptr;
    for (const auto& dialog : open_dialogs)
        if (dialog->handle == handle) return dialog.get();
    return nullptr;
}
TMXDLGSTUFF* FindTmxDlgStuff(WindowRef window) { return FindTmxDlgStuff(EDLG(window)); }

intptr_t CallDlgProc(TMXDLGSTUFF* dialog, unsigned message, intptr_t wParam, intptr_t lParam) {
    if (!dialog || dialog->handle == kNullEDLG || !dialog->procedure) return 0;
    const DialogUse use(*dialog);
    const EDLG handle = dialog->handle;
    const intptr_t answer = dialog->procedure(handle, message, wParam, lParam, dialog->data);
    return answer ? answer : DefDlgProc(handle, message, wParam, lParam);
}

int TamsorModalDialogInt(int id, DialogProcedure procedure, WindowRef parent, void* data,
                         const platform::ResourceBlock* resources) {
    TMXDLGSTUFF* dialog = FindTmxDlgStuff(open(id, procedure, parent, data, 0, true, resources));
    if (!dialog) return 0;
    if (!dialog->ended) press(dialog->handle, standing_button(dialog->handle));
    if (!dialog->ended) {
        const auto watch = answer_modal_dialog(dialog->handle, dialog->id);
        platform::run_until([dialog] { return dialog->ended; });
    }
    const int result = dialog->ended ? dialog->result : 0;  // 0: the program ends
    const int16_t button = dialog->answer_for_all;
    dispose(*dialog);
    platform::let_answer_stand(button);
    return result;
}

bool TamsorModalDialog(int id, DialogProcedure procedure, WindowRef parent, void* data) {
    return TamsorModalDialogInt(id, procedure, parent, data) != 0;
}

EDLG TamsorModelessDialog(WindowRef parent, int16_t id, DialogProcedure procedure, void* data,
                          int16_t palette, const platform::ResourceBlock* resources) {
    const EDLG dialog = open(id, procedure, parent, data, palette, false, resources);
    return FindTmxDlgStuff(dialog) ? dialog : kNullEDLG;  // it may have ended while it set itself up
}

std::unique_ptr<platform::Window> GetDoduviDialog(int16_t id, int16_t window_kind) {
    std::unique_ptr<platform::Form> form = platform::Form::read(id);
    if (!form) return nullptr;
    const std::string title = form->title();
    auto window = std::make_unique<platform::Window>(window_kind, std::move(form));
    window->set_title(title);
    return window;
}

void TamsorEndDialogInt(EDLG handle, int result) {
    TMXDLGSTUFF* dialog = FindTmxDlgStuff(handle);
    if (!dialog) return;
    const DialogUse use(*dialog);
    dialog->ended = true;
    dialog->result = result;
    KillFocus(handle);
    platform::wake();
}

void TamsorEndDialog(EDLG dialog, bool result) { TamsorEndDialogInt(dialog, result); }
void EndTamsorModelessDialog(EDLG dialog) { TamsorEndDialogInt(dialog, 0); }

intptr_t SendDlgMessage(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam) {
    return CallDlgProc(FindTmxDlgStuff(dialog), message, wParam, lParam);
}

intptr_t SendWndMessage(WindowRef window, unsigned message, intptr_t wParam, intptr_t lParam) {
    return CallDlgProc(FindTmxDlgStuff(window), message, wParam, lParam);
}

void* GetDialogData(EDLG dialog) {
    const TMXDLGSTUFF* record = FindTmxDlgStuff(dialog);
    return record ? record->data : nullptr;
}

void SetWindowText(EDLG dialog, const std::string& title) {
    if (platform::Window* window = dialog.window()) window->set_title(title);
}

void DrawDialog(EDLG dialog) {
    if (dialog) platform::run_waiting([](const platform::Event&) { return true; });
    if (platform::Form* form = dialog.form()) form->paint_now();
}

bool IsTamsorDialog(WindowRef window) { return FindTmxDlgStuff(window) != nullptr; }

bool IsTamsorModelessDialog(WindowRef window, bool modal) {
    const TMXDLGSTUFF* dialog = FindTmxDlgStuff(window);
    return dialog && !dialog->floating && (modal || !dialog->modal);
}

bool IsTamsorMovableModalDialog(WindowRef window) {
    const TMXDLGSTUFF* dialog = FindTmxDlgStuff(window);
    return dialog && dialog->modal;
}

int16_t GetCancelButton(EDLG dialog) {
    const platform::Form* form = dialog.form();
    const platform::Control* second = form ? form->item(2) : nullptr;
    return second && second->kind() == platform::ItemKind::button ? 2 : 0;
}
