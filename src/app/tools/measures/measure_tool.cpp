// The tool for whole measures: their widths, barlines and numbers. Its commands stand in the files beside
// this.

#include "app/editing/current_region.h"
#include "app/editing/measures/measures.h"
#include "app/editing/region_highlight.h"
#include "app/shell/commands/commands.h"
#include "app/tools/cell_cursor.h"
#include "app/tools/measures/handle_moves.h"
#include "app/tools/measures/measure_widths.h"
#include "app/tools/measures/number_places.h"
#include "app/tools/nudges.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/regions/mass_edit_commands.h"
#include "app/tools/regions/region_click.h"
#include "app/tools/selection_table.h"
#include "engine/reports/cell.h"
#include "engine/reports/highlights.h"
#include "engine/score/time/regions.h"

namespace {

constexpr int16_t kMeasureMenu = 419, kNumberContextMenu = 18014, kHandleContextMenu = 18015;

bool IsNumber(const HitList_Item& item) { return dynamic_cast<const Meas_Number_Object*>(item.report()); }

bool AreOnlyNumbersSelected() {
    const int selected = SelectTable().CountSelectHandles(0, true);
    return selected > 0 && selected == std::ssize(SelectedHandles(MeasureHandle::kNumber));
}

// Handles and a region are selected together only by a rubber band, or by Select All.
void TakeHandle(SELECTIONS& handle, bool toggle) {
    SelectTable().ShiftSelect(handle, toggle);
    SelectTable().sel_update();
    SelectRegion({});
}

// False for what is no measure number.
bool MS_SelectItemTask(const HitList_Item& item) {
    if (!IsNumber(item)) return false;
    for (SELECTIONS& handle : SelectTable().active())
        handle.selected = IsMeasureNumberSel(&handle) && handle.objectID == item.report()->objectID;
    SelectTable().sel_update();
    return true;
}

void SelectHandlesInBand(const EHRECT& band, bool beside_others) {
    if (SelectTable().SelectHandlesInRect(band, !beside_others)) KeepKindNearestTo({band.top, band.left});
    const TMXREGION region = GetCurrentRegion(false);
    if (!region.IsOrvenaRegionEmpty() && !SelectedHandles(MeasureHandle::kWidth).empty())
        for (SELECTIONS& handle : SelectTable().active())
            handle.selected |=
                IsMeasureAttributeSel(&handle) && IsInRegion(region, 0, int16_t(handle.cmper1));
    SelectTable().sel_update();
}

class MeasureTool : public EditSelectTool {
public:
    MeasureTool() : EditSelectTool(TTID_Measure, kMeasureMenu) {}

private:
    // ---- opening, closing and drawing

    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        hidden_ = mode == kBorrowTool;
        BuildMeasureToolHandles(hidden_);
        return EditSelectTool::DoToolInitHandler(mode);
    }

    bool DoToolExitHandler(TOOL_INIT_MODE mode) override {
        SelectTable().clr_select();
        SetCurrentIMT(-1);
        return EditSelectTool::DoToolExitHandler(mode);
    }

    bool DoPostUpdateHandler() override {
        BuildMeasureToolHandles(hidden_);
        return true;
    }

    bool DoSetCursorHandler(EHPOINT mouse) override {
        return IMT_cursor(mouse, {}, SelectTable().pt_select(mouse));
    }

    // ---- its button

    bool DoPaletteClickHandler(const TM_PALETTE_DATA& click) override {
        if (click.modifiers & platform::kOption) MMEditAddMeas();
        return true;
    }

    bool DoPaletteDoubleClickHandler(const TM_PALETTE_DATA&) override {
        AddMeasure(1);
        return true;
    }

    // ---- mouse and keys

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        SELECTIONS* handle = SelectTable().pt_select(click.point);
        if (click.option && !IsMeasureNumberSel(handle) && IsCurrentRegionEmpty()) return true;
        if (handle) {
            const MeasureHandle kind = KindOf(*handle);
            const bool drags = !(click.shift && handle->selected);
            TakeHandle(*handle, click.shift);
            if (drags) DragMeasureHandles(kind, click.point);
        } else if (!click.double_click) {
            EHRECT band;
            pair_imt_current(
                {.point = click.point, .shift = click.shift, .option = click.option, .band = &band});
            SelectHandlesInBand(band, click.shift);
        }
        return true;
    }

    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override {
        SELECTIONS* handle = SelectTable().pt_select(click.point);
        if (IsMeasureNumberSel(handle) || IsMeasureAttributeSel(handle)) {
            const int16_t menu = IsMeasureNumberSel(handle) ? kNumberContextMenu : kHandleContextMenu;
            TakeHandle(*handle, false);
            const Command chosen = ChooseFromCommandMenu(menu, click.point);
            return chosen <= 0 || DoMenuCommand(chosen);
        }
        if (!DoRegionSelectForRightMouseUp(click.point)) return false;
        SelectHandlesInBand({}, false);
        TM_ITEM_CONTEXTMENU_DISPLAY_DATA menu{{}, click.point};
        return DoItemContextMenuDisplayHandler(menu) && (menu.command <= 0 || DoMenuCommand(menu.command));
    }

    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        if (SelectTable().CountSelectHandles(0, true) == 0) return EditSelectTool::DoKeyDownHandler(key);
        if (KEYNUDGE::IsNudgeKey(key.virtual_key) && !key.shift) return MS_DoNudge(key.virtual_key), true;

        const bool clears = key.virtual_key == platform::kKeypadClearKey;
        const bool deletes =
            key.virtual_key == platform::kBackspaceKey || key.virtual_key == platform::kDeleteKey;
        if (!clears && !deletes) return EditSelectTool::DoKeyDownHandler(key);
        if (AreOnlyNumbersSelected())
            clears ? DoForceResetMeasNumberSelections() : ShowHideMeasNumb(kNumberHidden);
        else if (!IsCurrentRegionEmpty())
            EditSelectTool::DoKeyDownHandler(key), SelectHandlesInBand({}, false);
        return true;
    }

    bool DoSelectAllHandler() override {
        SelectTable().sel_all();
        SelectTable().sel_update();
        return EditSelectTool::DoSelectAllHandler();
    }

    // ---- for the selection tool, which has a number or a region

    bool DoSelectItemHandler(const HitList_Item& item) override { return MS_SelectItemTask(item); }

    bool DoDragItemPrepareHandler(TM_ITEM_DRAG_BEGIN_DATA& drag) override {
        if (!MS_SelectItemTask(drag.item)) return false;
        drag.helper = std::make_shared<MeasNumbDragHelper>();
        return true;
    }

    bool DoDragItemHandler(const TM_ITEM_DRAG_DATA&) override { return true; }

    bool DoNudgeItemHandler(const TM_ITEM_NUDGE_DATA& nudge) override {
        return MS_SelectItemTask(nudge.item) && (MS_DoNudge(nudge.key), true);
    }

    bool DoDeleteHandler(const HitList_Item& item) override {
        return MS_SelectItemTask(item) && (ShowHideMeasNumb(kNumberHidden), true);
    }

    bool DoClearHandler(const HitList_Item& item) override {
        return MS_SelectItemTask(item) && (DoForceResetMeasNumberSelections(), true);
    }

    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) override {
        if (!MS_SelectItemTask(menu.item)) return EditSelectTool::DoItemContextMenuDisplayHandler(menu);
        menu.command = ChooseFromCommandMenu(kNumberContextMenu, menu.point);
        return true;
    }

    bool hidden_ = false;  // borrowed: the handles don't show
};

const RegisteredTool<MeasureTool> registered;

const Commands kMeasureToolCommands{
    {.code = command("MRSa"),
     .run =
         [] {
             ShowMeasSpacingHandles = !ShowMeasSpacingHandles;
             CurrentTool().Reset();
         },
     .checked = [] { return ShowMeasSpacingHandles; }},
};

}  // namespace
