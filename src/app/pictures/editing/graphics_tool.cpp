// The tool for placed pictures. It selects none by itself: the selection tool hands it those that are
// clicked.

#include "app/pictures/attachers.h"
#include "app/pictures/editing/selection_group.h"
#include "app/pictures/xgraphic.h"
#include "app/shell/current_view.h"
#include "app/shell/item_messages.h"
#include "app/tools/cell_cursor.h"
#include "app/tools/music_menu.h"
#include "app/tools/nudges.h"
#include "app/tools/tool.h"
#include "engine/records/tags.h"
#include "texts/4700-picture-edits.h"

namespace {

using platform::Command;
using platform::command;

constexpr int16_t kGraphicsMenu = 418, kPictureMenu = 18049;

struct AlignmentCommand {
    Command code;
    uint16_t flag;
};
constexpr AlignmentCommand kAlignments[] = {
    {command("GrAL"), kGraphicFromLeft},      {command("GrAR"), kGraphicFromRight},
    {command("GrAH"), kGraphicFromCentre},    {command("GrAT"), kGraphicFromTop},
    {command("GrAB"), kGraphicFromBottom},    {command("GrAV"), kGraphicFromMiddle},
    {command("GrAM"), kGraphicWithinMargins}, {command("GrAE"), kGraphicWithinEdges}};

SelectionGroup& selection() { return CurrentSelectionGroup(); }

// Follows a drag of the selection tool, and stores where it ends.
class GraphicDragHelper : public TmxDragHelper {
public:
    bool StartDrag(EHPOINT) override { return true; }
    bool TrackCallBack(EHPOINT total) { return total_ = total, true; }
    bool EndDrag(EHPOINT, EHPOINT, bool moved) override {
        if (moved) selection().Move(kUndoDragPicture, total_);
        return true;
    }

private:
    EHPOINT total_ = {};
};

class GraphicsTool : public TamsorTool {
public:
    GraphicsTool() : TamsorTool({.id = TTID_Graphics, .menu = kGraphicsMenu}) {}

private:
    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        hidden_ = mode == kBorrowTool;
        return true;
    }
    bool DoToolExitHandler(TOOL_INIT_MODE) override { return selection().DeselectAll(), true; }
    bool DoPostUpdateHandler() override { return selection().BuildHandles(), true; }

    // ---- menus. Those of the menu bar show the state of things, and do nothing.

    bool DoAdjustMenusHandler(platform::Menu& menu) override {
        if (menu.id != kGraphicsMenu) return false;
        const auto set = [&menu](Command code, bool enabled, bool checked = false) {
            if (platform::MenuItem* item = menu.find(code)) item->enabled = enabled, item->checked = checked;
        };
        const bool on_pages = GetTmxView() == kPageView, may_attach = on_pages && !selection().count();
        set(command("GrEP"), on_pages);
        set(command("GrES"), false);  // there is no region of a page to export
        set(command("GrAt"), selection().count() == 1);
        set(command("GrMs"), may_attach, may_attach && GetAssignNewGraphicToMeasure());
        set(command("GrPg"), may_attach, may_attach && !GetAssignNewGraphicToMeasure());
        const XGraphic* only = selection().only();
        const bool aligned = only && only->id.kind == kPageGraphicTag;
        const uint16_t flags = aligned ? PageAttacher(only->record).alignment() : uint16_t(0);
        for (const AlignmentCommand& alignment : kAlignments)
            set(alignment.code, aligned, flags & alignment.flag);
        return true;
    }
    bool DoMenuHandler(const TM_MENU_DATA& chosen) override {
        const platform::Menu* menu = platform::menu(kGraphicsMenu);
        return menu && const_cast<platform::Menu*>(menu)->find(chosen.code);
    }

    static void do_context_command(Command code) {
        if (code == command("xGrA")) selection().DoAttributes();
        if (code == command("xGrD")) selection().Delete();
    }

    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override {
        const XGraphic* hit = SelectionGroup::Locate(click.point);
        if (!hit) return false;
        selection().Select(hit->id, false);
        const Command chosen = OpenMenuOverMusic(click.point, kPictureMenu);
        do_context_command(chosen);
        return chosen != UTamsorContextMenu::kNothingChosen;
    }

    // ---- keys and cursor

    // In whole dots.
    static void nudge(int32_t arrow) {
        const KEYNUDGE by(arrow);
        selection().Move(kUndoNudgePicture, {DUNIT(by.down / 64.), DUNIT(by.right / 64.)});
    }
    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        const uint16_t code = key.event.key;
        if (KEYNUDGE::IsNudgeKey(code)) return nudge(code), true;
        if (code != platform::kBackspaceKey && code != platform::kDeleteKey) return false;
        return selection().Delete(), true;
    }
    bool DoSetCursorHandler(EHPOINT mouse) override {
        return GetAssignNewGraphicToMeasure() && IMT_cursor(mouse);
    }

    // ---- for the selection tool

    bool select(const HitList_Item& item) const {
        const auto* graphic = dynamic_cast<const XGraphic*>(item.report());
        if (graphic) selection().Select(graphic->id, hidden_);
        return graphic;
    }
    bool DoSelectItemHandler(const HitList_Item& item) override { return select(item); }
    bool DoDragItemPrepareHandler(TM_ITEM_DRAG_BEGIN_DATA& drag) override {
        drag.helper = std::make_shared<GraphicDragHelper>();
        return select(drag.item);
    }
    bool DoDragItemHandler(const TM_ITEM_DRAG_DATA& step) override {
        auto* helper = dynamic_cast<GraphicDragHelper*>(step.helper.get());
        return helper && helper->TrackCallBack(step.drag.total.dots);
    }
    bool DoNudgeItemHandler(const TM_ITEM_NUDGE_DATA& item) override {
        return select(item.item) && (nudge(item.key), true);
    }
    bool DoDeleteHandler(const HitList_Item& item) override {
        return select(item) && (selection().Delete(), true);
    }
    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) override {
        if (!select(menu.item)) return false;
        menu.command = OpenMenuOverMusic(menu.point, kPictureMenu);
        return true;
    }
    bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& chosen) override {
        return select(chosen.item) && (do_context_command(chosen.command), true);
    }

    bool hidden_ = false;  // borrowed by the selection tool
};

const RegisteredTool<GraphicsTool> graphics_tool;

}  // namespace
