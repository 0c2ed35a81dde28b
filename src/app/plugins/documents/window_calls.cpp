// Plug-ins ask for the windows of documents, and choose one.
#include <algorithm>

#include "app/plugins/call_context.h"
#include "app/plugins/documents/paths.h"
#include "app/plugins/host_table.h"
#include "app/shell/commands/commands.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/music_view.h"

namespace {

// From front to back.
std::vector<DocumentWindow*> windows_in_sight() {
    std::vector<DocumentWindow*> windows = DocumentWindow::all();
    std::erase_if(windows, [](const DocumentWindow* window) { return window->off_screen(); });
    return windows;
}

EXDocWindow describe(DocumentWindow& window) {
    const StWindowFocus focus(window);
    const MusicView& view = window.GetMusicView();
    EXDocWindow info = {};
    put_path(info.path, NameForPlugIn(window.GetDocumentID()));
    info.window = &window;
    info.document = window.GetDocumentID();
    info.is_active = &window == GetSelectedDocumentWindow();
    info.is_page_view = view.GetTmxView() == kPageView;
    info.percent = view.GetViewPercent();
    info.page = view.GetCurrentPage();
    info.measure = view.GetCurrentMeasure();
    return info;
}

}  // namespace

int32_t PX_GetWindowCount() {
    return ServePlugIn(PlugInNeeds::kNothing, [] { return int32_t(windows_in_sight().size()); });
}
void* PX_GetCurrentWindow() {
    return ServePlugIn(PlugInNeeds::kNothing, []() -> void* { return GetSelectedDocumentWindow(); });
}

int32_t PX_SetCurrentWindow(void* wanted) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        for (DocumentWindow* window : windows_in_sight()) {
            if (window != wanted) continue;
            ReopenToolForPlugIn();
            window->Activate();
            DocumentWindow::Focus(window);
            return 1;
        }
        return 0;
    });
}

int32_t PX_CloseCurrentDocumentWindow() {
    return ServePlugIn(PlugInNeeds::kNothing, [] {
        ReopenToolForPlugIn();
        EndAllPlugInSteps();
        DoMenuCommand(command("clos"));
        return 0;
    });
}

int32_t PX_GetCurrentWindowInfo(EXDocWindow* info) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        DocumentWindow* window = GetSelectedDocumentWindow();
        if (info && window) *info = describe(*window);
        return int32_t(info && window);
    });
}

int32_t PX_GetWindowInfoList(EXDocWindow* list, int16_t size) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        for (DocumentWindow* window : windows_in_sight())
            if (list && size-- > 0) *list++ = describe(*window);
        return 0;
    });
}

const HostCalls kWindowCalls([](TamsorFuncs& table) {
    table.PX_GetWindowCount = PX_GetWindowCount;
    table.PX_GetCurrentWindow = PX_GetCurrentWindow;
    table.PX_SetCurrentWindow = PX_SetCurrentWindow;
    table.PX_CloseCurrentDocumentWindow = PX_CloseCurrentDocumentWindow;
    table.PX_GetCurrentWindowInfo = PX_GetCurrentWindowInfo;
    table.PX_GetWindowInfoList = PX_GetWindowInfoList;
});
