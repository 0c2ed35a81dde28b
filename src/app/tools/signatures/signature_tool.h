#pragma once

#include <cstdint>
#include <optional>

#include "app/tools/regions/edit_select_tool.h"
#include "engine/score/staves/staff_flags.h"
#include "platform/windows/menus.h"

class IMTRACKER;

// Where a person asks for another key or metre.
struct SignaturePlace {
    int16_t staff = 0;  // one that has signatures of its own; 0: the measure's
    int16_t measure = 0;

    // `own`: the flag by which a staff has its own.
    static SignaturePlace of(int16_t staff, int16_t measure, StaffOption own);
    // The start of the region, or the measure tool's first selected handle.
    static std::optional<SignaturePlace> selected(StaffOption own);
};

// Spaces these measures anew, lays out, ends the edit and has the result shown.
class Edit;
void FinishSignatureEdit(Edit& edit, int16_t first, int16_t last);

// What the tools for keys and for metres have in common: a handle at the front of each measure, which only
// shows on staves with signatures of their own, and the ways to their dialog and their menu.
class SignatureTool : public EditSelectTool {
protected:
    SignatureTool(TMXTOOLID id, StaffOption own, int16_t context_menu)
        : EditSelectTool(id, 0), own_(own), context_menu_(context_menu) {}

    virtual void OpenDialog(SignaturePlace place) = 0;
    // False for a command that isn't the tool's.
    virtual bool DoCommand(platform::Command code, SignaturePlace place) = 0;

private:
    bool DoToolInitHandler(TOOL_INIT_MODE mode) override;
    bool DoToolExitHandler(TOOL_INIT_MODE mode) override;
    bool DoPostUpdateHandler() override;
    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override;
    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override;
    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override;
    bool DoSelectItemHandler(const HitList_Item& item) override;
    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) override;
    bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& chosen) override;

    void BuildHandles() const;
    std::optional<SignaturePlace> PlaceAt(EHPOINT point) const;
    std::optional<SignaturePlace> PlaceOf(const HitList_Item& item) const;

    StaffOption own_;
    int16_t context_menu_;
};
