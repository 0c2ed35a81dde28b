#include "app/shell/current_tool.h"

#include <map>
#include <utility>

#include "app/shell/life/preferences.h"
#include "app/shell/life/start_up.h"
#include "app/shell/message_bar.h"
#include "app/shell/palettes/palette.h"
#include "app/shell/palettes/palette_windows.h"
#include "app/shell/plugin_asks.h"
#include "engine/score/marks/smart_shape_kinds.h"
#include "engine/store/asks.h"
#include "engine/store/notices.h"
#include "engine/store/undo/undo_info.h"

TMXTOOLID gDefaultMainTool = TTID_SimpleEntry;

namespace {

constexpr int32_t kFirstNoteButton = 100, kLastNoteButton = 119;
constexpr int32_t kFirstRestButton = 150, kLastRestButton = 158;
constexpr int32_t kFirstSpecialButton = 500, kLastSpecialButton = 517;
constexpr auto kEighthNoteButton = TMXTOOLID(105);

std::map<int16_t, TMXTOOLID> chosen_buttons;
TMXTOOLID open_tool = TTID_None;
int suspensions = 0;
bool suspended = false;

// Each button of these families is a tool of its own; those of simple entry only change what it enters.
bool ButtonsAreTools(TMXTOOLID family) { return family == TTID_SmartShapes || family == TTID_SpecialTools; }

void Choose(TMXTOOLID id) {
    const TMXTOOLID parent = GetToolParent(id);
    const TMXTOOLID main_tool = parent == TTID_None ? id : parent;
    const bool other_button = ButtonsAreTools(parent) && id != GetChosenTool(PaletteOf(id));
    const bool changes = main_tool != open_tool || other_button || id == TTID_Flowtake;

    const TMXTOOLID before = std::exchange(gDefaultMainTool, main_tool);
    if (changes) CloseCurrentTool();
    if (main_tool != before) ShowHideSubWindows(before, false);
    NoteChosenButton(id);
    ShowHideSubWindows(main_tool, true);
    HardResetMessage();
    if (changes) OpenCurrentTool();
}

void ChooseFirstButtons() {
    chosen_buttons = {{kSimpleEntryPalette, kEighthNoteButton},
                      {kSmartShapePalette, SmartSolidSlurTool},
                      {kSpecialToolsPalette, TMXTOOLID(kFirstSpecialButton)}};
}

const StartUpStep kChoice(Stage::kTools, ChooseFirstButtons, [] { CloseCurrentTool(); });
const Preferences kStoredCurrentTool{Preference(574, gDefaultMainTool).within(TTID_Staff, TTID_Selection)};

}  // namespace

bool IsSimpleNoteTool(TMXTOOLID id) { return id >= kFirstNoteButton && id <= kLastNoteButton; }

bool IsSimpleRestTool(TMXTOOLID id) { return id >= kFirstRestButton && id <= kLastRestButton; }

bool IsSimpleTool(TMXTOOLID id) {
    return id == TTID_SimpleEntry || IsSimpleNoteTool(id) || IsSimpleRestTool(id);
}

TMXTOOLID GetToolParent(TMXTOOLID id) {
    if (KindOfTool(id, true) != kNoPresetShape) return TTID_SmartShapes;
    if (IsSimpleNoteTool(id) || IsSimpleRestTool(id)) return TTID_SimpleEntry;
    if (id >= kFirstSpecialButton && id <= kLastSpecialButton) return TTID_SpecialTools;
    return TTID_None;
}

PaletteID PaletteOf(TMXTOOLID id) {
    switch (GetToolParent(id)) {
        case TTID_SimpleEntry:
            return IsSimpleRestTool(id) ? kRestsPalette : kSimpleEntryPalette;
        case TTID_SmartShapes:
            return kSmartShapePalette;
        case TTID_SpecialTools:
            return kSpecialToolsPalette;
        default:
            return kMainPalette;
    }
}

bool IsToolAllowedForCurrentVoicing(TMXTOOLID id) {
    const bool enters_notes =
        IsSimpleTool(id) || id == TTID_BriskEntry || id == TTID_Flowtake || id == TTID_NoteMover;
    return !enters_notes || !GetPartVoicingIsActive();
}

TMXTOOLID GetChosenTool(int16_t palette) {
    if (palette == kMainPalette) return gDefaultMainTool;
    const auto chosen = chosen_buttons.find(palette);
    return chosen == chosen_buttons.end() ? TTID_None : chosen->second;
}

bool IsToolShownAsOn(TMXTOOLID id) {
    if (GetToolParent(id) == TTID_None) return id == gDefaultMainTool;
    return GetToolParent(id) == gDefaultMainTool && GetTamsorToolFromID(id).IsButtonOn(id);
}

void NoteChosenButton(TMXTOOLID button) {
    if (GetToolParent(button) != TTID_None) chosen_buttons[PaletteOf(button)] = button;
}

void SetCurrentTool(TMXTOOLID id) { ClickTool(id, platform::held_modifiers(), false); }

void ClickTool(TMXTOOLID id, uint16_t modifiers, bool double_click) {
    if (!IsToolOffered(id) || !IsToolAllowedForCurrentVoicing(id) || PXMI_GetLeftTamsorTool()) return;
    const TMXTOOLID before = open_tool;
    ShowInMessageBar(std::string(GetToolName(id)));
    Choose(id);
    const TM_PALETTE_DATA click{PaletteOf(id), id, modifiers, open_tool != before};
    double_click ? CurrentTool().DoPaletteDoubleClick(click) : CurrentTool().DoPaletteClick(click);
    RefreshPalettes();
}

TMXTOOLID GetOpenedToolID() { return open_tool; }

TMXTOOLID GetCurrentTool() {
    if (!ButtonsAreTools(open_tool)) return open_tool;
    return GetChosenTool(open_tool == TTID_SmartShapes ? kSmartShapePalette : kSpecialToolsPalette);
}

bool OpenCurrentTool(TOOL_INIT_MODE mode) {
    if (open_tool != TTID_None) {
        // Chosen during the suspension that ends here.
        if (mode == kSuspendTool && CountToolInit(mode)) ClearInitSuspendState();
        return false;
    }
    open_tool = gDefaultMainTool;
    if (!CurrentTool().DoToolInit(mode)) open_tool = TTID_None;
    return open_tool != TTID_None;
}

bool CloseCurrentTool(TOOL_INIT_MODE mode) {
    const bool closed = CurrentTool().DoToolExit(mode);
    open_tool = TTID_None;
    return closed;
}

void ShowCurrentToolsMenus() { CurrentTool().DoMenuShowHide(true); }

void HideCurrentToolsMenus() { CurrentTool().DoMenuShowHide(false); }

bool CountToolExit(TOOL_INIT_MODE mode) {
    suspended = mode == kSuspendTool;
    return !suspended || suspensions++ == 0;
}

bool CountToolInit(TOOL_INIT_MODE mode) {
    suspended = mode == kSuspendTool;
    if (suspended && suspensions > 0) --suspensions;
    return !suspended || suspensions == 0;
}

void ClearInitSuspendState() { suspended = false; }

bool IsToolSuspended() { return suspended; }

const Listener kTellsOfUndo(notices::step_undone, Turn::kViews,
                            [](const DOCUNDOINFO& step) { GetTamsorToolFromID(step.tool).DoUndone(step); });
const Listener kTellsOfRedo(notices::step_redone, Turn::kViews,
                            [](const DOCUNDOINFO& step) { GetTamsorToolFromID(step.tool).DoRedone(step); });
