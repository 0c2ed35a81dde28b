#include "app/plugins/dialogs/open_dialogs.h"

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "app/dialogs/dialog.h"
#include "app/plugins/call_context.h"
#include "app/plugins/plug_in.h"
#include "app/shell/commands/key_state.h"
#include "app/shell/documents/document.h"
#include "app/shell/notices.h"
#include "platform/event.h"
#include "platform/windows/windows.h"

namespace {

constexpr uint32_t kGetsKeysAsModifiers = 0x07000201;  // the last version that does

struct OpenDialog {
    TmxPlugIn& plug_in;
    PXDialogProc* const procedure;
    void* const data;
    const uint32_t version;
    EDLG dialog = {};  // from its first message on
};
std::vector<std::unique_ptr<OpenDialog>> open_dialogs;

void* handle_of(EDLG dialog) { return reinterpret_cast<void*>(uintptr_t(dialog.ticket)); }

// Plug-ins see nothing of the program's own objects.
intptr_t call(const OpenDialog& open, unsigned message, intptr_t wParam, intptr_t lParam) {
    PXKeyEvent key = {};
    switch (message) {
        case WM_KEYDOWN: {
            const auto& event = *reinterpret_cast<const platform::Event*>(lParam);
            key = {event.key, event.modifiers};
            wParam = GetVirtualKey(event);
            lParam = open.version <= kGetsKeysAsModifiers ? key.modifiers : reinterpret_cast<intptr_t>(&key);
            break;
        }
        case WM_INITDIALOG:
            lParam = reinterpret_cast<intptr_t>(open.data);
            break;
        case WM_LBUTTONDOWN:
        case WM_SETCURSOR:
        case WM_SPIN:
            wParam = 0;
            break;
        case WM_DRAWITEM:
            return 0;
    }
    const StPlugInCall running(open.plug_in, 0);
    return uint8_t(open.procedure(handle_of(open.dialog), message, wParam, lParam, open.data));
}

intptr_t hand_on(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam, void* data) {
    auto& open = *static_cast<OpenDialog*>(data);
    open.dialog = dialog;
    const intptr_t answer = call(open, message, wParam, lParam);
    if (message == WM_DESTROY)
        std::erase_if(open_dialogs, [&](const auto& one) { return one.get() == &open; });
    return answer;
}

bool has_dialog(const TmxPlugIn& plug_in, int16_t number) {
    const std::string name = "/" + std::to_string(number);
    return plug_in.resources().find("dialogs" + name).data() ||
           plug_in.resources().find("DLOG" + name).data();
}

// The first command that can't do without a document.
bool needs_document(const TmxPlugIn& plug_in) {
    const TmxPlugInMenuItem* item = plug_in.GetMenuItem(0);
    for (int16_t number = 0; item && item->runs_without_document;) item = plug_in.GetMenuItem(++number);
    return item != nullptr;
}

void end_those_that_need_documents(int16_t) {
    if (Document::all().size() > 1) return;
    std::vector<EDLG> ending;
    for (const auto& open : open_dialogs)
        if (needs_document(open->plug_in)) ending.push_back(open->dialog);
    for (const EDLG dialog : ending) SendDlgMessage(dialog, WM_SYSCOMMAND, SC_CLOSE, 0);
    for (const EDLG dialog : ending) EndPlugInDialog(dialog);
}
const Listener kLastDocument(notices::document_closes, Turn::kViews, end_those_that_need_documents);

}  // namespace

// One that can't be made gets no message.
static void forget_those_that_failed() {
    std::erase_if(open_dialogs, [](const auto& open) { return !open->dialog; });
}

intptr_t OpenPlugInDialog(int16_t number, PXDialogProc* procedure, PlugInDialogKind kind, void* data,
                          uint32_t version) {
    TmxPlugIn& plug_in = *RunningPlugIn();
    if (!procedure || !has_dialog(plug_in, number)) return 0;
    OpenDialog& open = *open_dialogs.emplace_back(
        std::make_unique<OpenDialog>(OpenDialog{plug_in, procedure, data, version}));
    if (kind == PlugInDialogKind::kModal) {
        const intptr_t answer = TamsorModalDialogInt(number, hand_on, nullptr, &open, &plug_in.resources());
        forget_those_that_failed();
        return answer;
    }
    const EDLG dialog = TamsorModelessDialog(nullptr, number, hand_on, &open, 0, &plug_in.resources());
    forget_those_that_failed();
    if (dialog && kind == PlugInDialogKind::kHidden) dialog.window()->hide();
    return reinterpret_cast<intptr_t>(handle_of(dialog));
}

EDLG DialogOfPlugIn(void* handle) {
    for (const auto& open : open_dialogs)
        if (handle && handle_of(open->dialog) == handle) return open->dialog;
    return kNullEDLG;
}

void EndPlugInDialog(EDLG dialog) { TamsorEndDialogInt(dialog, 0); }

void EndDialogsOf(const TmxPlugIn* plug_in) {
    std::vector<EDLG> ending;
    for (const auto& open : open_dialogs)
        if (!plug_in || &open->plug_in == plug_in) ending.push_back(open->dialog);
    for (const EDLG dialog : ending) EndPlugInDialog(dialog);
}
