#pragma once

#include <cstdint>
#include <optional>

#include "app/tools/simple_entry/caret.h"
#include "app/tools/simple_entry/selection.h"
#include "platform/texts.h"

struct DOCUNDOINFO;

// Selection, caret and layer at one moment. Each step of simple entry keeps those from before and after it,
// for undo and redo to go back to.
struct KCSimpleViewState {
    SimpleSelection selection, last_selection;
    ODU selection_end;
    bool caretShown = false;  // it was in use
    bool caret_hidden = false;
    CaretPlace caret_place;
    int16_t layer = 0;

    static KCSimpleViewState GetCurrentViewState();
    void SetCurrentViewState() const;

    // Nothing for a step that keeps none.
    static std::optional<KCSimpleViewState> Before(const DOCUNDOINFO& step);
    static std::optional<KCSimpleViewState> After(const DOCUNDOINFO& step);
};

// One key, click or menu choice. All steps of simple entry that are made meanwhile get the view states of
// this scope's start and end. The tool's handlers open it; of nested ones the outermost counts.
class StSimpleAction {
public:
    StSimpleAction();
    ~StSimpleAction();
    StSimpleAction(const StSimpleAction&) = delete;
    StSimpleAction& operator=(const StSimpleAction&) = delete;

    // A drag or a dialog lets events in: those of the tool are then passed over.
    static bool InProgress() { return depth_ > 0; }

private:
    static inline int depth_ = 0;
    const KCSimpleViewState before_;
    const uint32_t last_step_;
};
