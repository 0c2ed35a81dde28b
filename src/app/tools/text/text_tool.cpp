// The tool for titles, directions and other free texts.

#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/tools/cell_cursor.h"
#include "app/tools/music_menu.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "app/tools/text/edit_session.h"
#include "app/tools/text/open_text.h"
#include "app/tools/text/text_handles.h"
#include "app/tools/text/text_menu.h"
#include "app/tools/tool.h"
#include "engine/reports/highlights.h"
#include "engine/reports/hit_list.h"
#include "engine/reports/hit_tests.h"
#include "engine/reports/report.h"
#include "engine/store/undo/undo_info.h"

namespace {

using Session = EDIT_TEXT_BLOCK_SESSION;

constexpr int16_t kTextHandleMenu = 18021;
constexpr Command kEditTextCommand = command("xTeE");

void DoTB_ContextMenuCommand(Command code, const SelectionKey& key) {
    if (code == command("xTeX")) DeleteSelectedTextBlocks();
    if (code == command("xTeA")) SelectTextHandle(key);
    if (code == kEditTextCommand) OpenEditText(key);
}

bool do_editor_command(Session& editor, Command code) {
    if (code == command("copy")) return editor.DoCopy(), true;
    if (code == command("sall")) return editor.DoSelectAll(), true;
    if (code == command("cut ")) return editor.DoCut(), true;
    if (code == command("past")) return editor.DoPaste(), true;
    return DoTextMenuCommand(nullptr, code, &editor);
}

// Any other command may change the document, or read it.
bool leaves_editor_open(Command code) {
    return code == command("undo") || code == command("redo") || code == command("save") ||
           code == command("svas");
}

class TextTool : public TamsorTool {
public:
    TextTool() : TamsorTool({.id = TTID_Text, .menu = kTextMenu}) {}

private:
    // ---- opening, closing and drawing

    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        hidden_ = mode == kBorrowTool;
        BuildTextBlockHandles(hidden_);
        return true;
    }

    bool DoToolExitHandler(TOOL_INIT_MODE) override {
        CloseEditText();
        SelectTable().clr_select();
        SetCurrentIMT(-1);
        return true;
    }

    bool DoPostUpdateHandler() override {
        BuildTextBlockHandles(hidden_);
        PlaceOpenText();
        return true;
    }

    bool DoScrollHandler(bool) override { return PlaceOpenText(), true; }
    bool DoChangeViewHandler(int32_t) override { return CloseEditText(), true; }
    bool DoViewPercHandler(int16_t) override { return CloseEditText(), true; }
    bool DoClickPlayPrepareHandler() override { return CloseEditText(), true; }
    bool DoSaveFilePrepareHandler() override { return SaveEditText(), true; }

    // ---- menus

    bool DoAdjustMenusHandler(platform::Menu& menu) override {
        if (!WithOpenText([&](Session& editor) { return AdjustTextMenu(&editor, menu), true; }))
            AdjustTextMenu(nullptr, menu);
        return true;
    }

    bool DoMenuHandler(const TM_MENU_DATA& chosen) override {
        const Command code = chosen.code;
        if (IsTextOpen()) {
            WithOpenText([](Session& editor) { return editor.FinishComposition(), true; });
            if (WithOpenText([code](Session& editor) { return do_editor_command(editor, code); }))
                return true;
            if (!leaves_editor_open(code)) CloseEditText();
            return false;
        }
        if (code == command("xULi") || code == command("xUUl") || code == command("xUSh")) return true;
        return DoTextMenuCommand(nullptr, code, nullptr);
    }

    bool DoSelectAllHandler() override {
        SelectTable().sel_all();
        SelectTable().sel_update();
        return true;
    }

    // Closing a new block that has no text takes its making back.
    bool DoUndoPrepareHandler(const DOCUNDOINFO& step) override {
        return played([&](Session& editor) { return editor.UndoEdit(step.id); }) || CloseEditText();
    }

    bool DoRedoPrepareHandler(const DOCUNDOINFO& step) override {
        if (played([&](Session& editor) { return editor.RedoEdit(step.id); })) return true;
        return CloseEditText(), false;
    }

    static bool played(const std::function<bool(Session&)>& play) {
        if (!WithOpenText(play)) return false;
        NewUpdateMusicView(kUpdateNow);
        return true;
    }

    // ---- mouse

    static bool editor_takes(const TM_MOUSECLICK_DATA& click) {
        return WithOpenText([&](Session& editor) { return editor.DoClick(click.event); });
    }

    // Whose handle or words stand there; null for none.
    static SELECTIONS* text_at(EHPOINT place) {
        if (SELECTIONS* handle = SelectTable().pt_select(place, true)) return handle;
        HitList hits;
        HitTestEPage({place.v, place.h, place.v, place.h}, kReportText, 0, hits);
        return hits.count() ? FindTextHandle(KeyOfText(hits[0])) : nullptr;
    }

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (editor_takes(click)) return true;
        CloseEditText();
        SELECTIONS* text = text_at(click.point);
        if (!click.double_click) {
            if (text ? SelectTable().Click(*text, click.shift) : SelectTable().ClickHandles(click))
                DragSelectedTextBlocks(click.point);
        } else if (text) {
            OpenEditText(TextAssignment(*text).key());
        } else {
            SelectTextHandle({});
            CreateAndEditText(click,
                              GetTmxView() != kPageView || GetAssignNewTextBlockToMeasure() != click.shift);
        }
        return true;
    }

    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override {
        if (editor_takes(click)) return true;
        CloseEditText();
        SELECTIONS* text = text_at(click.point);
        if (!text) return false;
        const SelectionKey key = TextAssignment(*text).key();
        SelectTable().Click(*text, false);
        const Command chosen = OpenMenuOverMusic(click.point, kTextHandleMenu);
        DoTB_ContextMenuCommand(chosen, key);
        return chosen != UTamsorContextMenu::kNothingChosen;
    }

    bool DoSetCursorHandler(EHPOINT mouse) override {
        if (WithOpenText([mouse](Session& editor) { return editor.AdjustCursor(mouse); })) return true;
        return (GetTmxView() != kPageView || GetAssignNewTextBlockToMeasure()) && IMT_cursor(mouse);
    }

    // ---- keys

    // With Ctrl, these are the editor's before they are the menus'.
    bool DoKeyDownSearchHandler(const TM_KEYDOWN_DATA& key) override {
        const uint16_t code = key.event.key;
        return IsTextOpen() &&
               (KEYNUDGE::IsNudgeKey(code) || code == platform::kHomeKey || code == platform::kEndKey);
    }

    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        const uint16_t code = key.event.key;
        if (IsTextOpen()) {
            if (code == platform::kEscapeKey) return CloseEditText(), true;
            if (code == platform::kPageUpKey || code == platform::kPageDownKey) return false;
            return WithOpenText([&](Session& editor) { return editor.DoKey(key.event); }) ||
                   code == platform::kEnterKey;
        }
        if (code == platform::kBackspaceKey || code == platform::kDeleteKey)
            return DeleteSelectedTextBlocks(), true;
        if (KEYNUDGE::IsNudgeKey(code)) return NudgeSelectedTextBlocks(code), true;
        return false;
    }

    // ---- for the selection tool

    static bool select(const HitList_Item& item) { return SelectTextHandle(KeyOfText(item)), true; }

    bool DoSelectItemHandler(const HitList_Item& item) override {
        select(item);
        if (!hidden_ && FindTextHandle(KeyOfText(item))) OpenEditText(KeyOfText(item));
        return true;
    }

    bool DoDragItemPrepareHandler(TM_ITEM_DRAG_BEGIN_DATA& drag) override {
        drag.helper = std::make_shared<TextBlockDragHelper>();
        return select(drag.item);
    }

    bool DoDragItemHandler(const TM_ITEM_DRAG_DATA& step) override {
        auto* helper = dynamic_cast<TextBlockDragHelper*>(step.helper.get());
        return helper && helper->TrackCallBack(step.drag.total.dots);
    }

    bool DoNudgeItemHandler(const TM_ITEM_NUDGE_DATA& nudge) override {
        return select(nudge.item), NudgeSelectedTextBlocks(nudge.key), true;
    }

    bool DoDeleteHandler(const HitList_Item& item) override {
        return select(item), DeleteSelectedTextBlocks(), true;
    }

    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) override {
        select(menu.item);
        menu.command = OpenMenuOverMusic(menu.point, kTextHandleMenu);
        menu.switch_tool = menu.command == kEditTextCommand;
        return true;
    }

    bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& chosen) override {
        select(chosen.item);
        DoTB_ContextMenuCommand(chosen.command, KeyOfText(chosen.item));
        return true;
    }

    bool hidden_ = false;  // borrowed: the handles don't show
};

const RegisteredTool<TextTool> text_tool;
const ToolClaims kTextClaims{command("cut "), command("copy"), command("past")};

}  // namespace
