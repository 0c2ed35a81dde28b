#include "app/tools/tool.h"

#include "app/editing/current_region.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "app/tools/selection_table.h"
#include "engine/store/asks.h"
#include "platform/windows/menus.h"

namespace {

// A tool that is only borrowed leaves this as it is.
TMXTOOLID initialized_tool = TTID_None;

// At most one tool has its menu on the bar. 0: none.
void PutToolMenuOnBar(int16_t menu) {
    static int16_t shown = 0;
    if (shown != 0 && shown != menu) DeleteTamsorToolMenu(shown);
    shown = menu;
    if (menu != 0) AddTamsorToolMenu(menu);
}

void FitRegionTo(const ToolReceiver::Traits& tool) {
    if (!tool.keeps_region)
        ClearCurrentRegion();
    else if (!tool.studio_staves)
        RemoveTempoTapStaffFromCurrentRegion(false);
    if (tool.whole_measures) ForceCurrentRegionFullMeasureSelect();
}

}  // namespace

bool TamsorTool::Dispatch(const std::function<bool()>& handler, bool needs_open_tool) {
    if (needs_open_tool && initialized_tool == TTID_None) return false;
    // Not while another window has borrowed the focus.
    if (!GetSelectedDocumentWindow() || GetSelectedDocumentWindow() != GetCurrentDocumentWindow())
        return false;
    return handler();
}

bool TamsorTool::Open(TOOL_INIT_MODE mode) {
    // The tool finds the page drawn, and hears nothing of that before it is open.
    MusicView& view = GetCurrentDocumentWindow()->GetMusicView();
    view.page_cache();
    view.SyncMusicOrigin();
    if (initialized_tool == TTID_None) initialized_tool = id();
    FitRegionTo(traits());
    if (mode != kBorrowTool) PutToolMenuOnBar(traits().menu);
    return DoToolInitHandler(mode);
}

bool TamsorTool::DoToolInit(TOOL_INIT_MODE mode) {
    if (!CountToolInit(mode)) return false;
    const bool was_open = id() != TTID_None && id() == initialized_tool;
    const bool opened = !was_open && id() != TTID_None && IsToolSupported(id()) &&
                        Dispatch([&] { return Open(mode); }, false);
    if (!opened && !was_open) {
        if (initialized_tool == id()) initialized_tool = TTID_None;
        if (mode != kBorrowTool) PutToolMenuOnBar(0);
    }
    if (mode == kSuspendTool) ClearInitSuspendState();
    return opened;
}

// A tool whose window is gone hears nothing, but is closed all the same.
bool TamsorTool::DoToolExit(TOOL_INIT_MODE mode) {
    if (!CountToolExit(mode)) return false;
    const bool closed = Dispatch([&] { return DoToolExitHandler(mode); }, true);
    if (mode == kChangeTool) {
        PutToolMenuOnBar(0);
        SelectTable().clr_select();
    }
    if (initialized_tool == id()) initialized_tool = TTID_None;
    return closed;
}

void TamsorTool::DoMenuShowHide(bool show) { PutToolMenuOnBar(show ? traits().menu : 0); }
