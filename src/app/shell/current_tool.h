#pragma once

#include <cstdint>

#include "app/shell/tool_asks.h"

// Which tool a person has chosen, and which one is open. Palettes only show it.

enum PaletteID : int16_t {
    kMainPalette = 128,
    kSimpleEntryPalette = 129,
    kSmartShapePalette = 130,
    kSpecialToolsPalette = 133,
    kRestsPalette = 136,
};

// ---- Families: a tool of the main palette, and the buttons of its own palettes

bool IsSimpleTool(TMXTOOLID id);  // simple entry itself, too
bool IsSimpleNoteTool(TMXTOOLID id);
bool IsSimpleRestTool(TMXTOOLID id);
TMXTOOLID GetToolParent(TMXTOOLID id);  // TTID_None for what is no such button
PaletteID PaletteOf(TMXTOOLID id);

// Notes can't be entered into a part that shows only some voices of its staves.
bool IsToolAllowedForCurrentVoicing(TMXTOOLID id);

// ---- The choice

// The main palette's choice, also while no tool is open.
extern TMXTOOLID gDefaultMainTool;

// What was chosen last on a palette.
TMXTOOLID GetChosenTool(int16_t palette = kMainPalette);
// Whether its button looks pressed, and its menu item is checked.
bool IsToolShownAsOn(TMXTOOLID id);
// Only notes the choice of a button on its palette: no tool is opened or told.
void NoteChosenButton(TMXTOOLID button);

// Makes a tool, or a button and its tool, the current one, as a menu or a key does.
void SetCurrentTool(TMXTOOLID id);
// The same by a click on its palette, which the tool hears of.
void ClickTool(TMXTOOLID id, uint16_t modifiers, bool double_click);

// ---- The open tool

// The open tool of the main palette; TTID_None while none is.
TMXTOOLID GetOpenedToolID();
// The same, but for smart shapes and special tools the button chosen on their palette.
TMXTOOLID GetCurrentTool();
inline ToolReceiver& CurrentTool() { return GetTamsorToolFromID(GetCurrentTool()); }

// Opens the chosen tool. False when one is open already, when there is no window for it, or it refuses.
bool OpenCurrentTool(TOOL_INIT_MODE mode = kChangeTool);
bool CloseCurrentTool(TOOL_INIT_MODE mode = kChangeTool);

void ShowCurrentToolsMenus();
void HideCurrentToolsMenus();

// The tool is out of the way until the end of the scope; its menu stays. These nest.
class StSuspendTool {
public:
    StSuspendTool() { CloseCurrentTool(kSuspendTool); }
    ~StSuspendTool() { OpenCurrentTool(kSuspendTool); }
    StSuspendTool(const StSuspendTool&) = delete;
    StSuspendTool& operator=(const StSuspendTool&) = delete;
};

// ---- For the tools' base class

// Count a closing or an opening in this mode. False for one within another suspension: it reaches no tool.
bool CountToolExit(TOOL_INIT_MODE mode);
bool CountToolInit(TOOL_INIT_MODE mode);
void ClearInitSuspendState();
// From the first suspension until the tool has been resumed.
bool IsToolSuspended();
