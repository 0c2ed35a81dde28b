#include "app/plugins/call_context.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "app/plugins/plug_in.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "engine/store/asks.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/utility/texts/texts.h"
#include "platform/event_loop.h"
#include "texts/4600-edits.h"

namespace {

int16_t current_document() { return CurrOrvenaDocClass::CurrentOrvenaDocument; }

// Where the program works now.
struct Place {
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
        if (document != current_document()) ActivateOrvenaDocument(IsDocumentOpen(document) ? document : 0);
        if (part != CurrOrvenaDocClass::CurrentOrvenaPart) SetCurrentOrvenaPart(part, false);
    }
};

// From the beginning of the outermost call to its end.
struct PlugInRun {
    const Place caller;
    const TMXREGION selection = GetCurrentRegion(false);
    std::optional<StSuspendTool> without_tool;
    std::vector<int16_t> steps;  // the document of each that is open, the innermost last
};
std::optional<PlugInRun> outermost;
TmxPlugIn* running = nullptr;
int16_t running_command = 0;

// Tools work on the music of the selected window, wherever the plug-in is.
void change_tool(void (*change)()) {
    const Place place;
    DocumentWindow::Focus(place.selected);
    change();
    place.go_back();
}

bool finish_innermost_step(bool (*finish)()) {
    const int16_t document = outermost->steps.back();
    const Place place;
    if (IsDocumentOpen(document)) WorkOnDocument(document);
    const bool answer = finish();
    outermost->steps.pop_back();
    if (IsDocumentOpen(document) && !GetCurrentUndoID()) {
        ReopenToolForPlugIn();
        UnpackGlobals();
    }
    if (document != outermost->caller.document) UpdateDocumentViews(document);
    if (document != place.document) place.go_back();
    return answer;
}

bool end_step() {
    LogEditSpecial(kSpecialOptions);
    return EndTamsorEdit();
}
bool cancel_step() {
    CancelTamsorEdit();
    return true;
}

// That of the current document. Those of others that began within it end before.
bool finish_step(bool (*finish)()) {
    const auto& steps = outermost->steps;
    if (!std::ranges::count(steps, current_document())) return false;
    while (steps.back() != current_document()) finish_innermost_step(end_step);
    return finish_innermost_step(finish);
}

void ensure_step() {
    if (GetCurrentUndoID() || std::ranges::count(outermost->steps, current_document())) return;
    const TmxPlugInMenuItem* item = running->GetMenuItem(running_command);
    if (item && !item->undo_name.empty())
        StartPlugInStep(0, item->undo_name.c_str());
    else
        StartPlugInStep(kUndoPlugIn);
}

}  // namespace

StPlugInCall::StPlugInCall(TmxPlugIn& plug_in, int16_t command)
    : caller_(std::exchange(running, &plug_in)), caller_command_(std::exchange(running_command, command)) {
    if (!caller_) outermost.emplace();
}

StPlugInCall::~StPlugInCall() {
    if (!caller_) {
        platform::guarded([this] {
            plugins::end_reports();
            if (std::uncaught_exceptions() > exceptions_) take_back();
            EndAllPlugInSteps();
            ReopenToolForPlugIn();
            outermost->caller.go_back();
        });
        outermost.reset();
    }
    running = caller_;
    running_command = caller_command_;
}

void StPlugInCall::take_back() const {
    if (caller_) return;
    while (!outermost->steps.empty()) finish_innermost_step(cancel_step);
    // Later, since the program's own step around this call may go as well.
    platform::post([document = outermost->caller.document] { UpdateDocumentViews(document); });
}

TmxPlugIn* RunningPlugIn() { return running; }
TMXREGION SelectionOfPlugIn() { return outermost ? outermost->selection : TMXREGION(); }
bool PXMI_GetLeftTamsorTool() { return outermost && outermost->without_tool; }

bool plugins::provide(PlugInNeeds needs) {
    if (!running || (needs != PlugInNeeds::kNothing && !current_document())) return false;
    if (needs == PlugInNeeds::kChanges) {
        if (!outermost->without_tool) change_tool([] { outermost->without_tool.emplace(); });
        ensure_step();
    }
    return true;
}

void StartPlugInStep(int32_t undo_name, const char* name) {
    if (!GetCurrentUndoID()) PackGlobalsUnlogged();
    StartTamsorEdit(undo_name, false, kNoTool, nullptr, 0, name);
    outermost->steps.push_back(current_document());
}

bool EndPlugInStep() { return finish_step(end_step); }

bool CancelPlugInStep() { return finish_step(cancel_step); }

void EndAllPlugInSteps() {
    while (!outermost->steps.empty()) finish_innermost_step(end_step);
}

void ReopenToolForPlugIn() {
    if (outermost->without_tool) change_tool([] { outermost->without_tool.reset(); });
}

bool IsDocumentOpen(int16_t document) {
    return document > 0 && GetNextOrvenaDocument(int16_t(document - 1)) == document;
}

void WorkOnDocument(int16_t document) {
    if (document == current_document()) return;
    Document* shown = Document::GetDocument(document);
    DocumentWindow::Focus(shown ? &shown->front_window() : nullptr);
    ActivateOrvenaDocument(document);
}
