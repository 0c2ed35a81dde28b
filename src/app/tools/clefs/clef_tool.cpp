// The tool for clefs. This edition refuses it: a person finds Clef in the menu of a region.

#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/shell/commands/commands.h"
#include "app/shell/item_messages.h"
#include "app/tools/clefs/clef_edits.h"
#include "app/tools/draggers.h"
#include "app/tools/metatool_keys.h"
#include "app/tools/nudges.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/selection_table.h"
#include "engine/reports/cell.h"
#include "engine/score/marks/metatools.h"
#include "engine/score/time/regions.h"

namespace {

constexpr int16_t kClefChangeMenu = 18012, kClefChangesMenu = 18040, kClefRegionMenu = 18041;

TMXREGION measure_on_staff(int16_t staff, int16_t measure) {
    return MakeRegion(GetViewStaffList(), staff, measure, 0, staff, measure, kMeasureEnd);
}

// Selects the handle of a change, or else the measure that the clef belongs to. False for what is no clef.
bool CL_SelectItemTask(const HitList_Item& item) {
    const auto* clef = dynamic_cast<const Clef_Object*>(item.report());
    if (!clef || !item.cell()) return false;
    const int16_t staff = item.cell()->staff;
    const int16_t measure = clef->ownerMeasure > 0 ? clef->ownerMeasure : item.cell()->measure;
    for (SELECTIONS& handle : SelectTable().active())
        handle.selected = clef->midMeasure && handle.cmper1 == staff && handle.cmper2 == measure &&
                          handle.inci == clef->item;
    SelectTable().sel_update();
    SelectRegion(clef->midMeasure ? TMXREGION() : measure_on_staff(staff, measure));
    return true;
}

void edit_what_is_selected() {
    if (IsClefChangeSelected()) return EditSelectedClef();
    if (!IsCurrentRegionEmpty()) EditSingleClef(GetCurrentRegion(false));
}

Command choose_from_clef_menu(EHPOINT place) {
    const int selected = SelectTable().CountSelectHandles(kClefListTag, true);
    return ChooseFromCommandMenu(!selected      ? kClefRegionMenu
                                 : selected > 1 ? kClefChangesMenu
                                                : kClefChangeMenu,
                                 place);
}

class ClefTool : public EditSelectTool {
public:
    ClefTool() : EditSelectTool(TTID_Clef, 0) {}

private:
    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        hidden_ = mode == kBorrowTool;
        SelectTable().clr_select();
        BuildClefSelections(hidden_);
        return EditSelectTool::DoToolInitHandler(mode);
    }

    bool DoToolExitHandler(TOOL_INIT_MODE mode) override {
        SelectTable().clr_select();
        return EditSelectTool::DoToolExitHandler(mode);
    }

    bool DoPostUpdateHandler() override { return BuildClefSelections(hidden_), true; }

    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        const int32_t code = key.virtual_key;
        if (METACLEF preset; IsMetaToolActivateEvent(key, true) && !IsCurrentRegionEmpty() &&
                             preset.LoadMetaToolRecord(uint16_t(GetMetaToolKey(key, true))))
            return ApplyClefMetaTool(GetCurrentRegion(false), preset.number), true;
        if (!IsClefChangeSelected()) return EditSelectTool::DoKeyDownHandler(key);
        if (code == platform::kBackspaceKey || code == platform::kDeleteKey)
            return DeleteSelectedClefs(), true;
        if (!KEYNUDGE::IsNudgeKey(code)) return EditSelectTool::DoKeyDownHandler(key);
        return MoveSelectedClefs(DotOfArrow(code)), true;
    }

    // The first of two clicks has selected.
    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (click.double_click) return edit_what_is_selected(), true;
        if (!SelectTable().pt_select(click.point, true)) {
            SelectTable().deselect();
            SelectTable().sel_update();
            return EditSelectTool::DoMouseClickHandler(click);
        }
        SelectRegion({});
        if (!SelectTable().ClickHandles(click)) return true;
        if (TmxObjectDragger dragger; dragger.TrackMouse(click.point, kConstrainByShift))
            MoveSelectedClefs(dragger.drag().total.dots);
        return true;
    }

    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override {
        if (SELECTIONS* handle = SelectTable().pt_select(click.point, true)) {
            SelectTable().ShiftSelect(*handle, false);
        } else {
            if (!DoRegionSelectForRightMouseUp(click.point)) return false;
            SelectTable().deselect();
        }
        SelectTable().sel_update();
        const Command chosen = choose_from_clef_menu(click.point);
        return chosen <= 0 || DoMenuCommand(chosen);
    }

    // ---- for the selection tool

    bool DoSelectItemHandler(const HitList_Item& item) override {
        return CL_SelectItemTask(item) && (edit_what_is_selected(), true);
    }

    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) override {
        if (!CL_SelectItemTask(menu.item)) return false;
        menu.command = choose_from_clef_menu(menu.point);
        return true;
    }

    bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& chosen) override {
        return CL_SelectItemTask(chosen.item) && DoMenuCommand(chosen.command);
    }

    bool hidden_ = false;  // borrowed: the handles don't show
};

const RegisteredTool<ClefTool> kClefTool;

}  // namespace
