#include "app/tools/simple_entry/view_state.h"

#include "app/shell/commands/layer_switch.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/score/frames/layers.h"
#include "engine/store/undo/undo_info.h"
#include "engine/store/undo/undo_steps.h"

namespace {

// The tool's data of a step.
struct ViewStates {
    KCSimpleViewState before, after;
};

std::optional<KCSimpleViewState> StateOf(const DOCUNDOINFO& step, KCSimpleViewState ViewStates::*which) {
    const auto states = step.ToolDataAs<ViewStates>();
    if (step.tool != TTID_SimpleEntry || !states) return {};
    return (*states).*which;
}

}  // namespace

KCSimpleViewState KCSimpleViewState::GetCurrentViewState() {
    const KCEntryCursor& caret = gSimpleEntryCursor;
    return {.selection = SimpleSelection::Current(),
            .last_selection = gLastSimpleSelection,
            .selection_end = gSimpleToolState.selectionEndPos,
            .caretShown = caret.caretOn,
            .caret_hidden = caret.caretHidden,
            .caret_place = gCaretPlace,
            .layer = GetCurrentLayer()};
}

void KCSimpleViewState::SetCurrentViewState() const {
    // First, and with nothing selected: a change of layer moves both, and would fill a measure with rests.
    SimpleSelection().MakeCurrent();
    LayerSwitch(layer);

    selection.MakeCurrent();
    gLastSimpleSelection = last_selection;
    gSimpleToolState.selectionEndPos = selection_end;
    ValidateSimpleSelection();

    KCEntryCursor& caret = gSimpleEntryCursor;
    if (caretShown)
        caret.SetPlace(caret_place);
    else if (HasSimpleSelection())
        caret.SetCaretLocation(selection.staff, selection.measure, selection_end);
    caret.SetHideCaret(caretShown ? caret_hidden : !HasSimpleSelection());
}

std::optional<KCSimpleViewState> KCSimpleViewState::Before(const DOCUNDOINFO& step) {
    return StateOf(step, &ViewStates::before);
}

std::optional<KCSimpleViewState> KCSimpleViewState::After(const DOCUNDOINFO& step) {
    return StateOf(step, &ViewStates::after);
}

StSimpleAction::StSimpleAction()
    : before_(KCSimpleViewState::GetCurrentViewState()), last_step_(GetLastTransactionID()) {
    ++depth_;
}

StSimpleAction::~StSimpleAction() {
    if (--depth_ > 0) return;
    const ViewStates states{before_, KCSimpleViewState::GetCurrentViewState()};
    for (DOCUNDOINFO step{.id = last_step_, .name = {}, .tool_data = {}};
         step.GetUndoInfo(GetNextTransactionID(step.id, false));)
        if (step.tool == TTID_SimpleEntry) SetUndoToolData(step.id, &states, sizeof states);
}
