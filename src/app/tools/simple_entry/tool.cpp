// The tool with which notes and rests are entered one at a time.
#include "app/tools/tool.h"

#include <utility>

#include "app/settings/command_table.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/start_up.h"
#include "app/shell/notices.h"
#include "app/shell/view_positions.h"
#include "app/tools/simple_entry/asks.h"
#include "app/tools/simple_entry/caret.h"
#include "app/tools/simple_entry/command_numbers.h"
#include "app/tools/simple_entry/commands.h"
#include "app/tools/simple_entry/entering.h"
#include "app/tools/simple_entry/midi_entry.h"
#include "app/tools/simple_entry/mouse.h"
#include "app/tools/simple_entry/navigation.h"
#include "app/tools/simple_entry/new_entries.h"
#include "app/tools/simple_entry/options.h"
#include "app/tools/simple_entry/tool_state.h"
#include "app/tools/simple_entry/view_state.h"
#include "engine/layout/asks.h"
#include "engine/playback/midi/audition.h"
#include "engine/score/asks.h"
#include "engine/score/frames/layers.h"
#include "engine/store/current_document.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/store/undo/undo_info.h"
#include "platform/windows/menus.h"

namespace {

constexpr int16_t kSimpleMenu = 415;

using simple_entry::caret;

bool IsEscape(const TM_KEYDOWN_DATA& key) { return key.virtual_key == platform::kEscapeKey; }

// What comes while a drag or a dialog of the tool is under way counts as handled.
bool Act(const auto& action) {
    if (StSimpleAction::InProgress()) return true;
    const StSimpleAction scope;
    EnterPlayedNotes(true);
    gSimpleToolState.ShowHint();
    return ActUnlessRefused(action);
}

bool Run(uint32_t command) {
    return command && Act([&] { return ProcessSimpleCommand(command); });
}

bool ListenToMidi(bool wanted) {
    SetSimpleEntryListens(wanted);
    if (wanted && gSimpleUseMIDI) SetSmartMidiThruVirtChannel(caret.inst(), GetCurrentLayer());
    return true;
}

// The sound output is held only while notes may be entered.
bool UseSoundAndMidi(bool wanted) {
    if (wanted && playNoteOnEntry)
        UOrvenaMidiPlayer::ReinitInstance();
    else
        UOrvenaMidiPlayer::DestroyInstance();
    return ListenToMidi(wanted);
}

void FillSelectedMeasure() {
    const StSimpleAction action;
    SimpleFillWithRests(gSimpleSelInst, gSimpleSelMeas);
}

// Undo and redo of the tool's own steps. For others the tool is suspended, and looks at everything anew.
bool StepInHistory(bool (*go)(uint32_t), uint32_t step, const std::optional<KCSimpleViewState>& state) {
    if (!state) return false;
    if (!go(step)) return true;
    NewUpdateMusicView(kUpdateSoon);
    state->SetCurrentViewState();
    caret.ValidateCaretPosition();
    if (caret.shown())
        caret.ScrollToCaret();
    else if (gSimpleSelMeas)
        MoveToMeasure(gSimpleSelInst, gSimpleSelMeas);
    return true;
}

// A new score begins with notes.
const Listener kPutsEraserAway(notices::document_opened, Turn::kViews, [] {
    if (IsModeOn(kEraserMode)) gSimpleToolState.ReselectLastDuration();
});

// A zoom about the pointer shows what the person points at instead.
bool caret_goes_with_zoom = false;
const Listener kWatchesZoom(notices::zoom_begins, Turn::kViews, [] {
    caret_goes_with_zoom = caret.active && caret.caretOn && caret.IsInSight();
});

// When the tool was closed last. Who comes back from another window goes on with that note or chord.
PerView<std::optional<KCSimpleViewState>> state_left;
PerView<int16_t> measure_left;  // where the caret was

const Listener kGoesOnInWindow(notices::window_selected, Turn::kViews, [] {
    if (!GetSelectedDocumentWindow()) return;
    if (caret.active && state_left->has_value() && state_left->value().layer == GetCurrentLayer()) {
        state_left->value().SetCurrentViewState();
        caret.ValidateCaretPosition();  // the music may be another by now
        NewUpdateMusicView(kUpdateSoon);
    }
    // Whichever tool is open, the keyboard sounds as the staff that has the caret.
    if (gSimpleUseMIDI) SetSmartMidiThruVirtChannel(caret.inst(), GetCurrentLayer());
});

class SimpleEntryTool : public TamsorTool {
public:
    SimpleEntryTool() : TamsorTool({.id = TTID_SimpleEntry, .menu = kSimpleMenu}) {}

    bool IsButtonOn(TMXTOOLID button) const override { return gSimpleToolState.IsToolActive(button); }

private:
    // ---- opening and closing

    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        caret.Init();
        ValidateSimpleSelection();
        if (mode == kSuspendTool)
            ListenToMidi(true);
        else
            EnterPlayedNotes(true), UseSoundAndMidi(true);
        const bool for_one_item = std::exchange(comes_from_selection_tool_, false) || mode == kBorrowTool;
        if (!gUseSimpleEntryCarat) return true;
        caret.caretOn = true;
        if (mode != kSuspendTool) caret.caretHidden = for_one_item;
        const bool was_in_sight = caret.IsInSight(measure_left);  // before others came or went
        caret.ValidateCaretPosition();
        if (mode == kSuspendTool) return true;
        if (was_in_sight && !caret.IsInSight())
            caret.ScrollToCaret();
        else
            caret.MoveCaretIntoCurrentView();
        return true;
    }

    bool DoToolExitHandler(TOOL_INIT_MODE mode) override {
        caret_was_in_sight_ = caret.caretOn && caret.IsInSight();
        measure_left = caret.meas();
        caret.Exit();
        if (mode == kSuspendTool) return ListenToMidi(false), true;
        state_left = KCSimpleViewState::GetCurrentViewState();
        UseSoundAndMidi(false);
        // What was just saved stays as it is while it closes, or that would ask to save it again. Nor does a
        // score change that was only looked at.
        const bool other_tool = gDefaultMainTool != TTID_SimpleEntry;
        if (GetCurrentOrvenaDocumentDirtyFlag() != kDocumentClean ||
            (other_tool && DOCUNDOINFO().GetCurrentUndoInfo(false)))
            FillSelectedMeasure();
        caret.TurnCaretOff();
        SimpleClearSelection(kForgetSelection);
        return true;
    }

    bool DoActivateAppHandler() override { return UseSoundAndMidi(true); }
    bool DoDeactivateAppHandler() override { return UseSoundAndMidi(false); }

    bool DoSelectToolSwitchHandler(const HitList_Item&) override { return comes_from_selection_tool_ = true; }
    bool DoSelectItemHandler(const HitList_Item& item) override { return SimpleSelectItemTask(item); }

    // Scrolling or zooming by a held key, and playing by a click.
    bool DoAltToolInitHandler() override { return Pause(); }
    bool DoAltToolExitHandler() override { return Resume(); }
    bool DoClickPlayPrepareHandler() override {
        caret_was_hidden_ = caret.caretHidden;
        caret.SetHideCaret(true);
        UseSoundAndMidi(false);
        return Pause();
    }
    bool DoClickPlayDoneHandler() override {
        caret.SetHideCaret(caret_was_hidden_);
        UseSoundAndMidi(true);
        return Resume();
    }
    bool Pause() {
        if (!pause_) pause_.emplace();
        return true;
    }
    bool Resume() {
        pause_.reset();
        return true;
    }

    // ---- palettes, menus and keys

    bool DoPaletteClickHandler(const TM_PALETTE_DATA& click) override { return Choose(click, false); }
    bool DoPaletteDoubleClickHandler(const TM_PALETTE_DATA& click) override { return Choose(click, true); }
    static bool Choose(const TM_PALETTE_DATA& click, bool alone) {
        EnterPlayedNotes(true);
        if (click.modifiers & platform::kShift) return true;
        gSimpleToolState.SetSimpleToolState(click.button,
                                            {.reset = alone, .only_if_inactive = click.opened_tool});
        return true;
    }

    bool DoAdjustMenusHandler(platform::Menu& menu) override {
        if (menu.id != kSimpleMenu) return false;
        gCommandTable.UpdateMenuItemsText(menu, SimpleKeyMode(), false);
        EnableSimpleCommandItems(menu);
        return true;
    }
    bool DoMenuHandler(const TM_MENU_DATA& choice) override {
        return Run(GetTmxCommandFromMenuID(choice.code, SimpleKeyMode()));
    }
    bool DoSelectAllHandler() override { return Run(kSelectAllNotes); }

    bool DoKeyDownSearchHandler(const TM_KEYDOWN_DATA& key) override {
        return IsEscape(key) ? caret.shown() || HasSimpleSelection() : SE_GetKeyDownCommand(key) != 0;
    }
    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        return Run(IsEscape(key) ? kEscape : SE_GetKeyDownCommand(key));
    }
    bool DoKeyDownCommandHandler(uint32_t command) override { return Run(command); }

    // ---- the mouse

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        return Act([&] { return sE_mouseClickTask(click); });
    }
    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override {
        return Act([&] { return sE_RMouseUpTask(click); });
    }
    bool DoSetCursorHandler(EHPOINT mouse) override {
        if (!caret.CheckHideCursor(mouse)) UpdateMouseGhost();
        return true;
    }
    bool DoMouseEnteredWindowHandler() override {
        caret.ghostSuppressed = false;
        return true;
    }
    bool DoMouseExitedWindowHandler() override {
        caret.ghostSuppressed = true;
        UpdateMouseGhost();
        return true;
    }

    // ---- the view

    bool DoChangeViewHandler(int32_t) override {
        if (caret_was_in_sight_) caret.ScrollToCaret();
        return true;
    }
    bool DoViewPercHandler(int16_t) override {
        if (std::exchange(caret_goes_with_zoom, false)) caret.ScrollToCaret();
        return true;
    }
    bool DoPostUpdateHandler() override {
        caret.Update();
        return true;
    }

    // ---- the document

    bool DoLayerChangePrepareHandler(int16_t) override {
        FillSelectedMeasure();
        return true;
    }
    bool DoLayerChangeDoneHandler(int16_t layer_before) override {
        const StSimpleAction action;
        if (caret.caretOn)
            ChangeCaretLayer(layer_before);
        else
            SimpleClearSelection(kForgetSelection);
        caret.Update();
        return ListenToMidi(true);
    }

    bool DoUndoPrepareHandler(const DOCUNDOINFO& step) override {
        return StepInHistory(TamsorUndo, step.id, KCSimpleViewState::Before(step));
    }
    bool DoRedoPrepareHandler(const DOCUNDOINFO& step) override {
        return StepInHistory(TamsorRedo, step.id + 1, KCSimpleViewState::After(step));
    }

    bool comes_from_selection_tool_ = false;
    bool caret_was_in_sight_ = false;  // when the tool was closed last
    bool caret_was_hidden_ = false;
    std::optional<StCaretPause> pause_;
};

const RegisteredTool<SimpleEntryTool> registered;

const StartUpStep kFirstState(Stage::kTools, [] {
    gSimpleToolState = {};
    caret = {};
    SimpleClearSelection(kForgetSelection);
});

}  // namespace
