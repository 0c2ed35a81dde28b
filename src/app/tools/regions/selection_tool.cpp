// The tool that selects regions and single markings, and leaves their editing to the tools they belong to.
#include "app/editing/cell_geometry.h"
#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/shell/commands/commands.h"
#include "app/shell/item_messages.h"
#include "app/tools/edition.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/regions/selected_item.h"
#include "engine/reports/cell.h"
#include "platform/windows/cursors.h"

namespace {

class SelectionTool : public EditSelectTool {
public:
    SelectionTool() : EditSelectTool(TTID_Selection, 0) {}

private:
    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        item_.Refresh();
        return EditSelectTool::DoToolInitHandler(mode);
    }

    bool DoToolExitHandler(TOOL_INIT_MODE mode) override {
        mode == kSuspendTool ? item_.Hilite(kHiliteNone) : item_.Drop();
        return EditSelectTool::DoToolExitHandler(mode);
    }

    bool DoPostUpdateHandler() override {
        if (!item_.busy()) item_.Refresh();
        return true;
    }

    bool DoLayerChangeDoneHandler(int16_t) override {
        if (!item_.busy() && item_.get() && item_.get()->entry()) item_.Drop();
        return true;
    }

    bool DoSetCursorHandler(EHPOINT) override {
        SetMacCursor(platform::kArrowCursor);
        return true;
    }

    bool DoSelectAllHandler() override {
        item_.Drop();
        return EditSelectTool::DoSelectAllHandler();
    }

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (click.double_click && (OpenItemAt(click.point) || DoStackSelectionHandler(click.point)))
            return true;
        const bool means_region = HitTestIMT(click.point) >= 0 && (click.shift || click.option);
        if (!means_region && TakeItemAt(click.point)) return item_.Drag(click.point);
        item_.Drop();
        return EditSelectTool::DoMouseClickHandler(click);
    }

    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override {
        if (TakeItemAt(click.point)) return ShowMenuOf(*item_.get(), click.point);
        if (!DoRegionSelectForRightMouseUp(click.point)) return false;
        IMTRACKER cell;
        if (FirstValidIMTInRegion(GetCurrentRegion(false), &cell) < 0) return false;
        HitList_Item measure(cell);
        measure.SetIMT(cell);
        if (ShowMenuOf(measure, click.point)) return true;
        TM_ITEM_CONTEXTMENU_DISPLAY_DATA menu{measure, click.point};
        return DoItemContextMenuDisplayHandler(menu) && (menu.command <= 0 || DoMenuCommand(menu.command));
    }

    // Escape leads here from the other tools; here it lets go of what is selected.
    bool DoKeyDownSearchHandler(const TM_KEYDOWN_DATA& key) override {
        return key.virtual_key == platform::kEscapeKey;
    }

    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        if (item_.busy()) return false;
        if (key.virtual_key == platform::kEscapeKey) {
            item_.Drop();
            SelectRegion({});
            return true;
        }
        if (item_.get()) return GiveKeyToItem(key);
        const bool opens = key.virtual_key == platform::kReturnKey || key.virtual_key == platform::kEnterKey;
        if (opens && !IsCurrentRegionEmpty()) return DoMenuCommand(command("MRAt"));
        return EditSelectTool::DoKeyDownHandler(key);
    }

    bool GiveKeyToItem(const TM_KEYDOWN_DATA& key) {
        switch (key.virtual_key) {
            case platform::kReturnKey:
            case platform::kEnterKey:
                return SwitchToObjectTool(*item_.get(), true);
            case '+':
            case '=':
            case '-':
                item_.Step(key.virtual_key == '-' ? -1 : 1);
                return true;
            case platform::kLeftKey:
            case platform::kRightKey:
            case platform::kUpKey:
            case platform::kDownKey:
                return key.shift || item_.Nudge(int16_t(key.virtual_key));
            case platform::kBackspaceKey:
            case platform::kDeleteKey:
                return item_.Delete();
            case platform::kKeypadClearKey:
                return item_.Clear();
            default:
                return false;
        }
    }

    // Within the region a click means the region. There is a region or an item, never both.
    bool TakeItemAt(EHPOINT place) {
        if (IsClickInRegion(GetCurrentRegion(false), place)) return false;
        if (!item_.IsAt(place) && !item_.SelectAt(place)) return false;
        SelectRegion({});
        return true;
    }

    bool OpenItemAt(EHPOINT place) {
        if (!CanPickItems()) return false;
        if (item_.IsAt(place)) return SwitchToObjectTool(*item_.get(), true);
        const HitList notes = ItemsAt(place, kReportNote | kReportEntry);
        return notes.count() && SwitchToObjectTool(notes[0], true);
    }

    // False when the item's tool has no menu for it.
    bool ShowMenuOf(HitList_Item item, EHPOINT place) {
        TM_ITEM_CONTEXTMENU_DISPLAY_DATA menu{item, place};
        const bool shown = item_.WithToolOf(item, [&](ToolReceiver& tool, const HitList_Item&) {
            if (!tool.DoItemContextMenuDisplay(menu)) return false;
            if (menu.command > 0 && !menu.switch_tool)
                tool.DoItemContextMenuCommand({item, menu.command, place});
            return true;
        });
        if (shown && menu.command > 0 && menu.switch_tool && SwitchToObjectTool(item, false))
            CurrentTool().DoItemContextMenuCommand({item, menu.command, place});
        item_.Refresh();
        return shown;
    }

    SelectedItem item_;
};

const RegisteredTool<SelectionTool> registered;

}  // namespace
