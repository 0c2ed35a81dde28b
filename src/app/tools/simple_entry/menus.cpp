// Which items of the tool's menus can be chosen, and the menu on the music.
#include <algorithm>

#include "app/settings/command_table.h"
#include "app/shell/tool_messages.h"
#include "app/tools/music_menu.h"
#include "app/tools/simple_entry/caret.h"
#include "app/tools/simple_entry/command_numbers.h"
#include "app/tools/simple_entry/commands.h"
#include "app/tools/simple_entry/mouse.h"
#include "app/tools/simple_entry/selection.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/score/entries/entry.h"

namespace {

constexpr int16_t kEntryContextMenu = 18039;

bool IsOneOf(uint32_t command, std::initializer_list<uint32_t> some,
             std::initializer_list<CommandRow> rows = {}) {
    return std::ranges::count(some, command) ||
           std::ranges::any_of(rows, [=](const CommandRow& row) { return row.Holds(command); });
}

bool CanRun(uint32_t command) {
    const KCEntryCursor& caret = gSimpleEntryCursor;
    const bool selected = HasSimpleSelection();
    const bool notes = selected && TENTRY::selNotes != TENTRY::kRestSelected;

    if (IsOneOf(command, {}, {kEnterLetter, kEnterFret})) return caret.caretOn;
    if (IsOneOf(command,
                {kEnterNote, kEnterRest, kCaretStepUp, kCaretStepDown, kCaretOctaveUp, kCaretOctaveDown},
                {kCaretToString}))
        return caret.shown();
    if (command == kAddCaretPitch) return caret.shown() && selected;
    if (kAddLetter.Holds(command)) return caret.caretOn && selected;
    if (command == kPreviousEntry && gLastSimpleSelection.IsComplete()) return true;
    if (kNavigation.Holds(command) && command != kSelectAllNotes) return selected || caret.shown();
    if (IsOneOf(command,
                {kMakeSharp, kMakeFlat, kMakeNatural, kMakeDoubleSharp, kMakeDoubleFlat, kShowAccidental,
                 kFlipStem, kAutomaticStem, kBreakOrJoinBeam, kAutomaticBeam, kTieToNext, kFreezeTie,
                 kAutomaticTie},
                {kAddStepsAbove, kAddStepsBelow}))
        return notes;
    return selected;
}

}  // namespace

// The items of the other kind of staff are dim.
void EnableSimpleCommandItems(platform::Menu& menu) {
    const KCMD_MODE other_mode = gSimpleToolState.tabMode ? kSimpleEntryKeys : kTablatureKeys;
    for (platform::MenuItem& item : menu.items) {
        if (item.submenu)
            EnableSimpleCommandItems(*item.submenu);
        else if (const int32_t command = GetTmxCommandFromMenuID(item.code, SimpleKeyMode()))
            item.enabled = CanRun(uint32_t(command));
        else if (GetTmxCommandFromMenuID(item.code, other_mode))
            item.enabled = false;
    }
}

bool sE_RMouseUpTask(const TM_MOUSECLICK_DATA& click) {
    const StCaretPause pause;
    if (!SelectUnderMouse(click.point)) return false;
    const platform::Command code =
        OpenMenuOverMusic(click.point, kEntryContextMenu, [](UTamsorContextMenu& menu) {
            gCommandTable.UpdateMenuItemsText(*menu.GetPopupMenu(), SimpleKeyMode(), true);
        });
    const std::vector<KeyCommand>& commands = KeyCommandsOf(SimpleKeyMode());
    const auto chosen = std::ranges::find(commands, code, &KeyCommand::context_code);
    if (chosen != commands.end()) ProcessSimpleCommand(uint32_t(chosen->command));
    return true;
}
