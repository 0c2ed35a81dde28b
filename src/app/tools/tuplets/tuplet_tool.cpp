// The tool that makes any tuplet, and shapes its number and bracket.
#include <optional>

#include "app/tools/cell_cursor.h"
#include "app/tools/entry_search.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "app/tools/tool.h"
#include "app/tools/tuplets/tuplet_edits.h"
#include "engine/reports/cell.h"
#include "engine/reports/highlights.h"
#include "engine/reports/shape_reports.h"

namespace {

using platform::command;

// Copies, since each edit makes the handles anew.
std::optional<TupSelection> tuplet_at(const SELECTIONS* handle) {
    return handle ? std::optional(TupletOf(*handle)) : std::nullopt;
}

class TupletTool : public TamsorTool {
public:
    TupletTool() : TamsorTool({.id = TTID_Tuplet}) {}

private:
    // ---- opening, closing and drawing

    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        hidden_ = mode == kBorrowTool;
        SelectTable().clr_select();
        return ShowHandlesOf(mode == kSuspendTool ? entry_ : 0);
    }

    bool DoToolExitHandler(TOOL_INIT_MODE) override {
        SelectTable().clr_select();
        SetCurrentIMT(-1);
        return true;
    }

    bool DoPostUpdateHandler() override { return ShowHandlesOf(entry_); }
    bool DoLayerChangeDoneHandler(int16_t) override { return ShowHandlesOf(0); }

    bool DoSetCursorHandler(EHPOINT mouse) override {
        return IMT_cursor(mouse, {}, SelectTable().pt_select(mouse, true));
    }

    bool ShowHandlesOf(int32_t entry) {
        BuildTupletHandles(entry_ = entry, hidden_);
        return true;
    }

    // ---- mouse, keys and menus

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (const auto tuplet = TakeHandleAt(click.point))
            click.double_click ? EditTuplet(*tuplet) : DragTuplet(*tuplet, click.point);
        else if (!SelectTable().DragSelectHandles(click.point, true))
            ClickEntry(click);
        else if (const auto first = tuplet_at(SelectTable().NextSelect(nullptr, true)))
            SelectTupletHandle(first->entry, first->index, first->handle);
        return true;
    }

    // The first click shows its tuplets, if it has any; the next makes one more.
    void ClickEntry(const TM_MOUSECLICK_DATA& click) {
        IMTRACKER cell;
        const int32_t before = entry_, entry = FindEntryNear(click.point, click.shift, cell).entnum;
        ShowHandlesOf(entry);
        const bool makes = entry && (entry == before || !TUPLETDEF::ExistTupletDef(entry));
        SelectTupletHandle(entry, makes ? NewTuplet(entry, cell.staff, cell.measure) : int16_t(0));
    }

    static std::optional<TupSelection> TakeHandleAt(EHPOINT place) {
        const auto tuplet = tuplet_at(SelectTable().pt_select(place, true));
        if (tuplet) SelectTupletHandle(tuplet->entry, tuplet->index, tuplet->handle);
        return tuplet;
    }

    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override {
        const auto tuplet = TakeHandleAt(click.point);
        if (tuplet) DoTP_ContextMenuCommand(TP_ContextMenu(*tuplet, click.point), *tuplet);
        return tuplet.has_value();
    }

    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        const auto tuplet = tuplet_at(SelectTable().NextSelect(nullptr, true));
        if (!tuplet) return false;
        if (KEYNUDGE::IsNudgeKey(key.virtual_key)) return TP_DoNudge(*tuplet, key.virtual_key), true;
        if (key.option || key.command) return false;
        switch (key.event.key) {
            case platform::kBackspaceKey:
            case platform::kDeleteKey:
                return DeleteTuplet(*tuplet), true;
            case platform::kReturnKey:
                return EditTuplet(*tuplet), true;
            case platform::kKeypadClearKey:
                return ResetTuplet(*tuplet), true;
            case 'F':
                return DoTP_ContextMenuCommand(command("xTuF"), *tuplet), true;
            default:
                return false;
        }
    }

    // Linking and showing are left as they are.
    bool DoMenuHandler(const TM_MENU_DATA& menu) override {
        return menu.code == command("xULi") || menu.code == command("xUUl") || menu.code == command("xUSh");
    }

    // ---- for the selection tool

    std::optional<TupSelection> TP_SelectItemTask(const HitList_Item& item) {
        const auto* drawn = dynamic_cast<const Tuplet_Object*>(item.report());
        if (!drawn) return {};
        const int16_t index = drawn->item;
        ShowHandlesOf(drawn->start.entry);
        return tuplet_at(SelectTupletHandle(entry_, index));
    }

    bool WithTupletOf(const HitList_Item& item, auto act) {
        const auto tuplet = TP_SelectItemTask(item);
        if (tuplet) act(*tuplet);
        return tuplet.has_value();
    }

    bool DoSelectItemHandler(const HitList_Item& item) override { return TP_SelectItemTask(item), true; }

    bool DoDragItemPrepareHandler(TM_ITEM_DRAG_BEGIN_DATA& drag) override {
        return WithTupletOf(drag.item,
                            [&](auto& tuplet) { drag.helper = std::make_shared<TupletDragHelper>(tuplet); });
    }
    bool DoDragItemHandler(const TM_ITEM_DRAG_DATA&) override { return true; }

    bool DoNudgeItemHandler(const TM_ITEM_NUDGE_DATA& nudge) override {
        return WithTupletOf(nudge.item, [&](auto& tuplet) { TP_DoNudge(tuplet, nudge.key); });
    }
    bool DoDeleteHandler(const HitList_Item& item) override { return WithTupletOf(item, DeleteTuplet); }

    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) override {
        return WithTupletOf(menu.item,
                            [&](auto& tuplet) { menu.command = TP_ContextMenu(tuplet, menu.point); });
    }
    bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& chosen) override {
        return WithTupletOf(chosen.item,
                            [&](auto& tuplet) { DoTP_ContextMenuCommand(chosen.command, tuplet); });
    }

    int32_t entry_ = 0;    // whose tuplets have handles
    bool hidden_ = false;  // borrowed: they don't show
};

const RegisteredTool<TupletTool> kRegisteredTupletTool;

}  // namespace
