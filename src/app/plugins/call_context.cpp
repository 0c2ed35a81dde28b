#include "app/plugins/call_context.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "app/plugins/plug_in.h"
#include "app/shell/current_tool.h"
#include "app/shell/documents/document_window.h"
#include "engine/store/asks.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/utility/texts/texts.h"
#include "platform/event_loop.h"

namespace {

constexpr int32_t kUnnamedStep = text_id(4600, 25);

int16_t current_document() { return CurrOrvenaDocClass::CurrentOrvenaDocument; }

// Where the program was when it called the plug-in.
struct CallerPlace {
    DocumentWindow* focused = GetCurrentDocumentWindow();
    DocumentWindow* selected = GetSelectedDocumentWindow();
    int16_t document = current_document();
    int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart;

    void go_back() const {
        if (selected != GetSelectedDocumentWindow() || (focused && !DocumentWindow::is_open(focused))) {
            DocumentWindow::Focus(GetSelectedDocumentWindow());
            return;
        }
        DocumentWindow::Focus(focused);
        ActivateOrvenaDocument(document);
        if (part != CurrOrvenaDocClass::CurrentOrvenaPart) SetCurrentOrvenaPart(part, false);
    }
};

// From the beginning of the outermost call to its end.
struct PlugInRun {
    const CallerPlace caller;
    const TMXREGION selection = GetCurrentRegion(false);
    std::optional<StSuspendTool> without_tool;
    std::vector<int16_t> steps;  // the document of each that is open, the innermost last
};
std::optional<PlugInRun> outermost;
TmxPlugIn* running = nullptr;
int16_t running_command = 0;

void step_is_over() {
    outermost->steps.pop_back();
    if (GetCurrentUndoID()) return;
    ReopenToolForPlugIn();
    UnpackGlobals();
}

void ensure_step() {
    if (GetCurrentUndoID() || std::ranges::count(outermost->steps, current_document())) return;
    const TmxPlugInMenuItem* item = running->GetMenuItem(running_command);
    if (item && !item->undo_name.empty())
        StartPlugInStep(0, item->undo_name.c_str());
    else
        StartPlugInStep(kUnnamedStep);
}

}  // namespace

StPlugInCall::StPlugInCall(TmxPlugIn& plug_in, int16_t command)
    : caller_(std::exchange(running, &plug_in)), caller_command_(std::exchange(running_command, command)) {
    if (!caller_) outermost.emplace();
}

StPlugInCall::~StPlugInCall() {
    if (!caller_) {
        platform::guarded([] {
            plugins::end_reports();
            EndAllPlugInSteps();
            ReopenToolForPlugIn();
            outermost->caller.go_back();
        });
        outermost.reset();
    }
    running = caller_;
    running_command = caller_command_;
}

TmxPlugIn* RunningPlugIn() { return running; }
TMXREGION SelectionOfPlugIn() { return outermost ? outermost->selection : TMXREGION(); }
bool PXMI_GetLeftTamsorTool() { return outermost && outermost->without_tool; }

bool plugins::provide(PlugInNeeds needs) {
    if (!running || (needs != PlugInNeeds::kNothing && !current_document())) return false;
    if (needs == PlugInNeeds::kChanges) {
        if (!outermost->without_tool) outermost->without_tool.emplace();
        ensure_step();
    }
    return true;
}

void StartPlugInStep(int32_t undo_name, const char* name) {
    if (!GetCurrentUndoID()) PackGlobalsUnlogged();
    StartTamsorEdit(undo_name, false, kNoTool, nullptr, 0, name);
    outermost->steps.push_back(current_document());
}

bool EndPlugInStep() {
    if (outermost->steps.empty()) return false;
    LogEditSpecial(kSpecialOptions);
    const bool kept = EndTamsorEdit();
    step_is_over();
    return kept;
}

bool CancelPlugInStep() {
    if (outermost->steps.empty()) return false;
    CancelTamsorEdit();
    step_is_over();
    return true;
}

void EndAllPlugInSteps() {
    while (!outermost->steps.empty()) EndPlugInStep();
}

void ReopenToolForPlugIn() { outermost->without_tool.reset(); }
