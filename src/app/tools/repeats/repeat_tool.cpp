// The tool for repeat bars, endings and text repeats. Its handles select; dragging is the selection tool's.

#include "app/editing/cell_geometry.h"
#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/shell/commands/commands.h"
#include "app/tools/cell_cursor.h"
#include "app/tools/music_menu.h"
#include "app/tools/nudges.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/regions/region_click.h"
#include "app/tools/repeats/repeat_commands.h"
#include "app/tools/repeats/selected_repeats.h"
#include "app/tools/selection_table.h"
#include "engine/reports/cell.h"
#include "engine/reports/highlights.h"
#include "engine/score/measures/measure.h"

namespace {

constexpr int16_t kRepeatRegionMenu = 18018;

Command RP_ContextMenu(const RepeatSelection& clicked, EHPOINT place) {
    const int16_t id = clicked.element == kForwardBarElement    ? 18020
                       : clicked.element == kBackwardBarElement ? 18045
                       : clicked.element == kEndingElement      ? 18044
                                                                : 18019;
    return OpenMenuOverMusic(place, id, [&](UTamsorContextMenu& menu) {
        if (clicked.element == kBackwardBarElement && !MSPEC::MeasureHasBackRepeatAndEnding(clicked.measure))
            menu.DisableItem(command("xRip"));
        else
            menu.CheckItem(command("xRip"), clicked.individual);
    });
}

void DoRPSelection_ContextMenuCommand(const RepeatSelection& clicked, Command chosen) {
    if (chosen == command("xRda")) DeleteSelectedRepeats();
    if (chosen == command("xRip")) SetSelectedRepeatsIndividual(!clicked.individual);
}

// Without a region, Delete removes the repeat and not the measures.
void take_repeat_handle(SELECTIONS& handle, bool toggle) {
    const RepeatSelection taken = RepeatOf(handle);
    SelectTable().ShiftSelect(handle, toggle);
    if (!handle.selected && !taken.individual)
        for (SELECTIONS& other : SelectTable().active())
            if (RepeatOf(other).IsSameElement(taken) && RepeatOf(other).part == taken.part)
                other.selected = false;
    SelectCompanionSelections();
    SelectRegion({});
}

class RepeatTool : public EditSelectTool {
public:
    RepeatTool() : EditSelectTool(TTID_Repeat, 0) {}

private:
    // ---- opening, closing and drawing

    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        hidden_ = mode == kBorrowTool;
        SelectTable().clr_select();
        BuildRepeatHandles(hidden_);
        return EditSelectTool::DoToolInitHandler(mode);
    }

    bool DoToolExitHandler(TOOL_INIT_MODE mode) override {
        SelectTable().clr_select();
        SetCurrentIMT(-1);
        return EditSelectTool::DoToolExitHandler(mode);
    }

    bool DoPostUpdateHandler() override { return BuildRepeatHandles(hidden_), true; }

    bool DoSetCursorHandler(EHPOINT mouse) override {
        return IMT_cursor(mouse, {}, SelectTable().pt_select(mouse, true));
    }

    // ---- mouse, keys and menus

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (SELECTIONS* handle = SelectTable().pt_select(click.point, true))
            return take_repeat_handle(*handle, click.shift), true;
        if (!click.shift) SelectTable().deselect(), SelectTable().sel_update();
        if (!click.double_click) return SelectByClickOrBand(click), true;
        if (IMTRACKER cell; HitTestIMT(click.point, {}, &cell) >= 0)
            IsCurrentRegionEmpty() ? NewRepeat(cell.measure, cell.measure)
                                   : CreateRepeatWithDialogForCurrentRegion();
        return true;
    }

    static void SelectByClickOrBand(const TM_MOUSECLICK_DATA& click) {
        EHRECT band;
        pair_imt_current({.point = click.point, .shift = click.shift, .option = click.option, .band = &band});
        SelectTable().SelectHandlesInRect(band, !click.shift);
        SelectCompanionSelections();
    }

    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override {
        if (SELECTIONS* handle = SelectTable().pt_select(click.point, true)) {
            const RepeatSelection clicked = RepeatOf(*handle);
            take_repeat_handle(*handle, false);
            DoRPSelection_ContextMenuCommand(clicked, RP_ContextMenu(clicked, click.point));
            return true;
        }
        if (!DoRegionSelectForRightMouseUp(click.point)) return false;
        const Command chosen = ChooseFromCommandMenu(kRepeatRegionMenu, click.point);
        return chosen <= 0 || DoMenuCommand(chosen);
    }

    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        const int32_t code = key.virtual_key;
        if (code == platform::kReturnKey || code == platform::kEnterKey)
            return CreateRepeatWithDialogForCurrentRegion(), true;
        if (KEYNUDGE::IsNudgeKey(code) && !key.shift) return true;
        if (IsCurrentRegionEmpty() && SelectTable().NextSelect(nullptr, true)) {
            if (code == platform::kBackspaceKey || code == platform::kDeleteKey)
                return DeleteSelectedRepeats(), true;
            if (code == platform::kKeypadClearKey) return ResetSelectedBrackets(), true;
        }
        return EditSelectTool::DoKeyDownHandler(key);
    }

    // Linking and showing are left as they are.
    bool DoMenuHandler(const TM_MENU_DATA& menu) override {
        return menu.code == command("xULi") || menu.code == command("xUUl") || menu.code == command("xUSh") ||
               EditSelectTool::DoMenuHandler(menu);
    }

    // ---- for the selection tool

    bool DoSelectItemHandler(const HitList_Item& item) override {
        return RP_SelectItemTask(item, false), true;
    }
    bool DoNudgeItemHandler(const TM_ITEM_NUDGE_DATA& nudge) override {
        return RP_SelectItemTask(nudge.item, true), true;
    }
    bool DoDeleteHandler(const HitList_Item& item) override {
        return RP_SelectItemTask(item, false) && (DeleteSelectedRepeats(), true);
    }

    // Taken at one of its handles, a bracket moves only there. Bars stay.
    bool DoDragItemPrepareHandler(TM_ITEM_DRAG_BEGIN_DATA& drag) override {
        const auto* object = dynamic_cast<const Repeat_Object*>(drag.item.report());
        if (!object || object->type == kForwardRepeatObject || object->type == kBackwardRepeatObject ||
            !RP_SelectItemTask(drag.item, true))
            return false;
        std::erase_if(SelectTable().all(), std::not_fn(&SELECTIONS::selected));
        if (SELECTIONS* handle = SelectTable().pt_select(drag.start)) {
            SelectTable().deselect();
            handle->selected = true;
        }
        drag.helper = std::make_shared<RepeatDragHelper>();
        return true;
    }

    bool DoDragItemHandler(const TM_ITEM_DRAG_DATA& step) override {
        auto* helper = dynamic_cast<RepeatDragHelper*>(step.helper.get());
        return helper && (helper->Ralter_select(step.drag.total.dots), true);
    }

    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) override {
        if (!RP_SelectItemTask(menu.item, false)) return false;
        menu.command = RP_ContextMenu(SelectedRepeats().front(), menu.point);
        return true;
    }

    bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& chosen) override {
        if (!RP_SelectItemTask(chosen.item, false)) return false;
        return DoRPSelection_ContextMenuCommand(SelectedRepeats().front(), chosen.command), true;
    }

    bool hidden_ = false;  // borrowed: the handles don't show
};

const RegisteredTool<RepeatTool> kRepeatTool;

}  // namespace
