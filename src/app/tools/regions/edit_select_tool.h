#pragma once

#include "app/tools/tool.h"

// The base of the tools that work on a selected region. It selects by mouse, keys and Select All, and while
// one of them is chosen the views show the region (app/editing/region_highlight.h). Who overrides one of
// these handlers calls it for what is left.
//
// Commands on a region stand in the table of commands (app/shell/commands/commands.h), with IsRegionSelected
// as their rule. The bar, the region's context menu and the keys that delete reach them there by their codes:
// 'MRDe', 'MECl', 'MRAt' ... Those that need whole measures pass the warning here first.
class EditSelectTool : public TamsorTool {
protected:
    // `menu` 0: none of its own.
    EditSelectTool(TMXTOOLID id, int16_t menu) : EditSelectTool(Traits{.id = id, .menu = menu}) {}
    explicit EditSelectTool(Traits traits);

    bool DoToolInitHandler(TOOL_INIT_MODE mode) override;
    bool DoToolExitHandler(TOOL_INIT_MODE mode) override;
    bool DoRegionChangeDoneHandler() override;
    bool DoSelectAllHandler() override;
    bool DoMenuHandler(const TM_MENU_DATA& command) override;
    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override;
    // False unless music was dropped somewhere.
    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override;
    // The region's context menu.
    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) override;
    bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& command) override;

    // For a double click: a part of a measure becomes the measure, a measure the stack.
    bool DoStackSelectionHandler(EHPOINT place);
};

// Whether music is selected in the front window, with a tool that shows it.
bool IsRegionSelected();

// Before a context menu opens: selects at the place, unless that is selected already. False where there is no
// music.
bool DoRegionSelectForRightMouseUp(EHPOINT place);
// Shows a menu of registered commands there. Answers the chosen one, or -1.
int32_t ChooseFromCommandMenu(int16_t menu, EHPOINT place);
// For commands on a single staff: that on which such a menu was opened last, if it is selected, else the
// first selected one. 0 without a selection.
int16_t GetClickedStaff();
