// The tool that puts accents, staccatos and other marks on notes, and moves and deletes them.

#include "app/tools/articulations/articulation_edits.h"
#include "app/tools/articulations/articulation_moves.h"
#include "app/tools/cell_cursor.h"
#include "app/tools/metatool_keys.h"
#include "app/tools/music_menu.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "app/tools/tool.h"
#include "engine/reports/entry_report.h"
#include "engine/reports/highlights.h"

namespace {

using platform::command;

constexpr int16_t kArticulationContextMenu = 18000;

// Whether it is one of that menu's.
bool DoArticContextMenuCommand(platform::Command chosen, const SELECTIONS& clicked) {
    if (chosen == command("xArX")) return DeleteArticulations(), true;
    if (chosen != command("xArE")) return false;
    SelectTable().deselect();
    if (SELECTIONS* handle = FindArticHandle(clicked.GetEntryNumber(), clicked.inci)) handle->selected = true;
    SelectTable().sel_update();
    return true;
}

// Answers its handle; null for what is no articulation with one.
SELECTIONS* ArticSelectItemTask(const HitList_Item& item) {
    const auto* mark = dynamic_cast<const Articulation_Object*>(item.report());
    SELECTIONS* handle = mark && item.entry() ? FindArticHandle(item.entry()->entnum, mark->item) : nullptr;
    if (handle) handle->selected = true;
    SelectTable().sel_update();
    return handle;
}

class ArticulationTool : public TamsorTool {
public:
    ArticulationTool() : TamsorTool({.id = TTID_Articulation}) {}

private:
    // ---- opening, closing and drawing

    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        hidden_ = mode == kBorrowTool;
        SelectTable().clr_select();
        return DoPostUpdateHandler();
    }

    bool DoToolExitHandler(TOOL_INIT_MODE) override {
        SelectTable().clr_select();
        SetCurrentIMT(-1);
        return true;
    }

    bool DoPostUpdateHandler() override { return BuildArticSelections(hidden_), true; }
    bool DoLayerChangeDoneHandler(int16_t) override { return DoPostUpdateHandler(); }

    bool DoSetCursorHandler(EHPOINT mouse) override {
        return IMT_cursor(mouse, {}, SelectTable().pt_select(mouse, true));
    }

    // ---- mouse, keys and menus

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (SelectTable().pt_select(click.point, true)) {
            if (!click.double_click && SelectTable().ClickHandles(click))
                DragArticulations(click.point, click.option);
        } else if (!SelectTable().DragSelectHandles(click.point, !click.shift)) {
            SelectTable().deselect();
            SelectTable().sel_update();
            NewArticulation(click.point, click.shift);
        }
        return true;
    }

    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override {
        SELECTIONS* handle = SelectTable().pt_select(click.point, true);
        if (!handle) return false;
        SelectTable().ShiftSelect(*handle, false);
        SelectTable().sel_update();
        const SELECTIONS clicked = *handle;
        return DoArticContextMenuCommand(OpenMenuOverMusic(click.point, kArticulationContextMenu), clicked);
    }

    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        const int32_t code = key.virtual_key;
        if (code == platform::kBackspaceKey || code == platform::kDeleteKey)
            return DeleteArticulations(), true;
        if (code == platform::kKeypadClearKey) return ClearArticulationPos(), true;
        if (KEYNUDGE::IsNudgeKey(code) && SelectTable().NextSelect(nullptr, true))
            return ArticDoNudge(code), true;
        return code == platform::kReturnKey || IsMetaToolActivateEvent(key, true);  // and do nothing
    }

    bool DoSelectAllHandler() override {
        SelectTable().sel_all(false);
        SelectTable().sel_update();
        return true;
    }

    // Linking and showing are left as they are.
    bool DoMenuHandler(const TM_MENU_DATA& menu) override {
        return menu.code == command("xULi") || menu.code == command("xUUl") || menu.code == command("xUSh");
    }

    // ---- for the selection tool

    bool DoSelectItemHandler(const HitList_Item& item) override { return ArticSelectItemTask(item), true; }

    bool DoDragItemPrepareHandler(TM_ITEM_DRAG_BEGIN_DATA& drag) override {
        if (!ArticSelectItemTask(drag.item)) return false;
        drag.helper = std::make_shared<ArticulationDragHelper>();
        return true;
    }

    bool DoDragItemHandler(const TM_ITEM_DRAG_DATA&) override { return true; }

    bool DoNudgeItemHandler(const TM_ITEM_NUDGE_DATA& nudge) override {
        return ArticSelectItemTask(nudge.item) && (ArticDoNudge(nudge.key), true);
    }

    bool DoDeleteHandler(const HitList_Item& item) override {
        return ArticSelectItemTask(item) && DeleteArticulations();
    }
    bool DoClearHandler(const HitList_Item& item) override {
        return ArticSelectItemTask(item) && ClearArticulationPos();
    }

    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) override {
        if (!ArticSelectItemTask(menu.item)) return false;
        menu.command = OpenMenuOverMusic(menu.point, kArticulationContextMenu);
        menu.switch_tool = menu.command == command("xArE");
        return true;
    }

    bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& chosen) override {
        const SELECTIONS* handle = ArticSelectItemTask(chosen.item);
        return handle && DoArticContextMenuCommand(chosen.command, *handle);
    }

    bool hidden_ = false;  // borrowed: the handles don't show
};

const RegisteredTool<ArticulationTool> kArticulationTool;

}  // namespace
