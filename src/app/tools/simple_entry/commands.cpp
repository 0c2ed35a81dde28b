#include "app/tools/simple_entry/commands.h"

#include "app/settings/command_table.h"
#include "app/tools/simple_entry/caret.h"
#include "app/tools/simple_entry/command_numbers.h"
#include "app/tools/simple_entry/entering.h"
#include "app/tools/simple_entry/navigation.h"
#include "app/tools/simple_entry/selected_entry.h"
#include "app/tools/simple_entry/selection.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/score/entries/entry.h"
#include "platform/windows/alerts.h"

namespace {

using simple_entry::caret;

// ---- at the caret

void ResumeEntering() {
    gSimpleToolState.ReselectLastDuration();
    caret.SetHideCaret(false);
}

// Each answers whether the command is one of its own.
bool RunAtShownCaret(uint32_t command) {
    if (kEnterLetter.Holds(command)) caret.SetCaretPitch(kEnterLetter.NumberOf(command));
    if (kEnterFret.Holds(command)) caret.fret = kEnterFret.NumberOf(command);

    if (command == kEnterNote || command == kEnterRest || kEnterLetter.Holds(command) ||
        kEnterFret.Holds(command))
        CreateSimpleEntry(command == kEnterRest);
    else if (command == kAddCaretPitch)
        AddNoteToPreviousEntry();
    else if (command == kCaretStepUp || command == kCaretStepDown)
        caret.AdjustCaretPitch(command == kCaretStepUp ? 1 : -1);
    else if (command == kCaretOctaveUp || command == kCaretOctaveDown)
        caret.AdjustCaretPitch(command == kCaretOctaveUp ? kStepsOfOctave : -kStepsOfOctave);
    else if (kCaretToString.Holds(command))
        caret.SetCaretTabString(1 + kCaretToString.NumberOf(command));
    else if (command == kDeleteSelected && !HasSimpleSelection())
        platform::beep();  // nothing stands before the caret
    else
        return false;
    return true;
}

bool RunAtHiddenCaret(uint32_t command) {
    const bool rest = command == kEnterRest && HasSimpleSelection();
    if (!rest && command != kEnterNote && command != kAddCaretPitch && !kEnterLetter.Holds(command))
        return false;
    // As with a letter: the colored entry changes, and typing goes on behind it.
    if (rest && TENTRY::selNotes != TENTRY::kRestSelected) ModifySelectedEntries(kNoteOrRest);
    ResumeEntering();
    if (kEnterLetter.Holds(command)) {
        RepitchSelectedEntry(kEnterLetter.NumberOf(command));
        caret.SetCaretPitch(kEnterLetter.NumberOf(command));
    }
    return true;
}

bool RunAtCaret(uint32_t command) {
    if (kAddLetter.Holds(command)) {
        AddNoteToPreviousEntry(kAddLetter.NumberOf(command));
        caret.SetHideCaret(false);
    } else if (!(caret.shown() ? RunAtShownCaret(command) : RunAtHiddenCaret(command))) {
        return false;
    }
    caret.ghostSuppressed = true;  // while one types
    caret.Update();
    return true;
}

// ---- the palettes

// What would change a selected entry chooses its button when there is none.
TMXTOOLID ButtonOf(uint32_t command) {
    for (const CommandRow& row : {kSetDuration, kChooseNote})
        if (row.Holds(command)) return TMXTOOLID(kWholeNoteTool + row.NumberOf(command));
    if (kChooseRest.Holds(command)) return TMXTOOLID(kWholeRestTool + kChooseRest.NumberOf(command));
    constexpr struct {
        SimpleCommand changes, chooses;
        TMXTOOLID button;
    } kButtons[] = {{kAddDot, kChooseDot, kDotTool},
                    {kTieToNext, kChooseTie, kTieTool},
                    {kDefaultTuplet, kChooseTuplet, kTupletTool},
                    {kDeleteSelected, kChooseEraser, kEraserTool},
                    {kMakeSharp, kChooseSharp, kSharpTool},
                    {kMakeFlat, kChooseFlat, kFlatTool},
                    {kMakeNatural, kChooseNatural, kNaturalTool}};
    for (const auto& [changes, chooses, button] : kButtons)
        if (command == changes || command == chooses) return button;
    return TTID_None;
}

bool ChooseButton(uint32_t command) {
    if (command == kNoteOrRest || command == kChooseNoteOrRest)
        return gSimpleToolState.ToggleRestState(), true;
    const TMXTOOLID button = ButtonOf(command);
    if (button != TTID_None) gSimpleToolState.SetSimpleToolState(button);
    return button != TTID_None;
}

}  // namespace

KCMD_MODE SimpleKeyMode() { return gSimpleToolState.tabMode ? kTablatureKeys : kSimpleEntryKeys; }

uint32_t SE_GetKeyDownCommand(const TM_KEYDOWN_DATA& key) {
    KCCommandShortcut shortcut = KCCommandShortcut::Of(key);
    return gCommandTable.SearchTableByKey(shortcut, SimpleKeyMode()) ? uint32_t(shortcut.command) : 0;
}

bool ProcessSimpleCommand(uint32_t command) {
    EndRepeatsOtherThan(command);
    if (caret.caretOn && RunAtCaret(command)) return true;
    if (kNavigation.Holds(command)) return ModifySelection(command), true;
    return ModifySelectedEntries(command) || ChooseButton(command);
}
