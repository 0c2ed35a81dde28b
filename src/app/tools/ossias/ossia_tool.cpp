// The tool for ossias, small staves that show a measure once more. This edition refuses it.

#include <utility>

#include "app/editing/cell_geometry.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/tools/cell_cursor.h"
#include "app/tools/draggers.h"
#include "app/tools/music_menu.h"
#include "app/tools/nudges.h"
#include "app/tools/ossias/ossia_edits.h"
#include "app/tools/selection_table.h"
#include "app/tools/tool.h"
#include "engine/reports/cell.h"
#include "engine/reports/highlights.h"
#include "engine/score/attached/ossias.h"

namespace {

constexpr int16_t kOssiaMenu = 18010;

bool do_ossia_command(Command chosen) {
    const SELECTIONS* handle = SelectTable().NextSelect(nullptr, true);
    if (!handle || (chosen != command("xOsA") && chosen != command("xOsE"))) return false;
    const PlacedOssia ossia = OssiaOf(*handle);
    return chosen == command("xOsA") ? EditOssiaPlace(ossia) : EditOssia(ossia), true;
}

class OssiaTool : public TamsorTool {
public:
    OssiaTool() : TamsorTool({.id = TTID_Ossia}) {}

private:
    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        hidden_ = mode == kBorrowTool;
        clicked_ = {};
        BuildOssiaHandles(hidden_);
        return true;
    }

    bool DoToolExitHandler(TOOL_INIT_MODE) override {
        SelectTable().clr_select();
        SetCurrentIMT(-1);
        return true;
    }

    bool DoPostUpdateHandler() override { return BuildOssiaHandles(hidden_), true; }

    bool DoSetCursorHandler(EHPOINT mouse) override {
        return IMT_cursor(mouse, {}, SelectTable().pt_select(mouse));
    }

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (SELECTIONS* handle = SelectTable().pt_select(click.point))
            return ClickOssia(*handle, click), true;
        SelectTable().deselect();
        SelectTable().sel_update();
        IMTRACKER cell;
        if (HitTestIMT(click.point, {}, &cell) < 0) return true;
        if (GetTmxView() == kPageView) {
            if (click.double_click) NewPageOssia(cell, click.point);
            return true;
        }
        // The first click in a measure without an ossia makes one at once.
        const std::pair here(cell.staff, cell.measure);
        const bool is_first = std::exchange(clicked_, here) != here;
        if (click.double_click ||
            (is_first && !MeasOssiaAssign().LoadMeasOssiaAssign(cell.staff, cell.measure, 0)))
            NewMeasOssia(cell, click.point);
        return true;
    }

    static void ClickOssia(SELECTIONS& handle, const TM_MOUSECLICK_DATA& click) {
        const PlacedOssia ossia = OssiaOf(handle);
        SelectTable().ShiftSelect(handle, false);
        SelectTable().sel_update();
        if (click.double_click) return click.shift ? EditOssiaPlace(ossia) : EditOssia(ossia);
        if (TmxObjectDragger dragger; dragger.TrackMouse(click.point, kConstrainByShift))
            MoveSelectedOssias(dragger.drag().total.dots);
    }

    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override {
        SELECTIONS* handle = SelectTable().pt_select(click.point);
        if (!handle) return false;
        SelectTable().ShiftSelect(*handle, false);
        SelectTable().sel_update();
        return do_ossia_command(OpenMenuOverMusic(click.point, kOssiaMenu)), true;
    }

    // Nothing deletes an ossia.
    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        const int32_t code = key.virtual_key;
        if (KEYNUDGE::IsNudgeKey(code)) return MoveSelectedOssias(DotOfArrow(code)), true;
        if (code == platform::kReturnKey)
            return do_ossia_command(key.shift ? command("xOsA") : command("xOsE")), true;
        return code == platform::kBackspaceKey || code == platform::kDeleteKey;
    }

    // ---- for the selection tool

    bool DoSelectItemHandler(const HitList_Item& item) override { return SelectOssia(item); }

    bool DoDragItemPrepareHandler(TM_ITEM_DRAG_BEGIN_DATA& drag) override {
        if (!SelectOssia(drag.item)) return false;
        drag.helper = std::make_shared<OssiaDragHelper>();
        return true;
    }
    bool DoDragItemHandler(const TM_ITEM_DRAG_DATA&) override { return true; }

    bool DoNudgeItemHandler(const TM_ITEM_NUDGE_DATA& nudge) override {
        return SelectOssia(nudge.item) && (MoveSelectedOssias(DotOfArrow(nudge.key)), true);
    }
    bool DoDeleteHandler(const HitList_Item& item) override { return SelectOssia(item); }

    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) override {
        if (SelectOssia(menu.item)) menu.command = OpenMenuOverMusic(menu.point, kOssiaMenu);
        return true;
    }
    bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& chosen) override {
        return SelectOssia(chosen.item) && do_ossia_command(chosen.command);
    }

    bool hidden_ = false;                  // borrowed: the handles don't show
    std::pair<int16_t, int16_t> clicked_;  // staff and measure, last in a view without pages
};

const RegisteredTool<OssiaTool> kOssiaTool;

}  // namespace
