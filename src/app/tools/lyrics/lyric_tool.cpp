// The tool that puts words under notes. What it does in each mode stands in a file of its own.

#include <algorithm>

#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/editing/region_keys.h"
#include "app/shell/commands/commands.h"
#include "app/shell/commands/menu_bar.h"
#include "app/tools/cell_cursor.h"
#include "app/tools/lyrics/adjusting.h"
#include "app/tools/lyrics/assignments.h"
#include "app/tools/lyrics/click_assignment.h"
#include "app/tools/lyrics/open_syllable.h"
#include "app/tools/lyrics/shifting.h"
#include "app/tools/lyrics/syllable_handles.h"
#include "app/tools/lyrics/word_extensions.h"
#include "app/tools/nudges.h"
#include "app/tools/regions/region_click.h"
#include "app/tools/regions/region_drop.h"
#include "app/tools/selection_table.h"
#include "app/tools/shapes/shape_handles.h"
#include "app/tools/tool.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/layout/asks.h"
#include "engine/reports/highlights.h"
#include "engine/reports/shape_reports.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/store/undo/undo_info.h"
#include "engine/utility/scoped_value.h"
#include "texts/2900-lyric-edits.h"

namespace {

void LyClone_MouseClickTask(const TM_MOUSECLICK_DATA& click) {
    RegionDrop drop{.other_documents = false, .insertion = false};
    if (!pair_imt_current({.point = click.point, .shift = click.shift, .option = click.option}, &drop))
        return;
    Edit edit(kUndoCloneLyric);
    CloneLyrics(GetCurrentRegion(false), drop.point, CurrentLyric());
    UpdateHyphensAndWordExtensions(true, true, 0, false);
    edit.end();
    NewUpdateMusicView(kUpdateNow);
}

bool is_word_extension(const HitList_Item& item) {
    const auto* line = dynamic_cast<const Lyric_Att_Smartshape_Object*>(item.report());
    return line && SMARTSHAPE(line->shape.shape).has(kKindIsWordExtension);
}

// Null for hyphens and extensions.
const Lyric_Object* syllable_of_item(const HitList_Item& item) {
    return item.cell() && item.entry() ? dynamic_cast<const Lyric_Object*>(item.report()) : nullptr;
}

// In the present mode.
bool LY_SelectItemTask(const HitList_Item& item) {
    const Lyric_Object* syllable = syllable_of_item(item);
    if (!syllable) return false;
    const int16_t staff = item.cell()->staff, measure = item.cell()->measure;
    const int32_t entry = item.entry()->entnum;
    if (LyMode == kTypeIntoScore) {
        LyTag = syllable->tag, LyNumb = syllable->lyric;
        RefreshBaseLineWnd(false);
        return OpenOnPageEdit(staff, measure, entry), true;
    }
    if (LyMode == kEditWordExtensions && UseSmartWordExtensions) return true;  // the lines have the handles
    ShowLyricHandlesOf(staff, measure, entry);
    if (SELECTIONS* handle = LyricSel_Find(entry, {syllable->tag, syllable->lyric})) handle->selected = true;
    SelectTable().sel_update();
    return true;
}

class LyricTool : public TamsorTool {
public:
    LyricTool() : TamsorTool({.id = TTID_Lyric, .keeps_region = true, .shows_region = true}) {}

    void SetMode(LyricMode mode) {
        if (mode == LyMode) return;
        const bool open = GetOpenedToolID() == TTID_Lyric && !IsToolSuspended();
        if (open) LY_exit(kChangeTool);
        LyMode = mode;
        if (open) LY_init();
    }

private:
    // ---- opening, closing and drawing

    void LY_init() {
        if (LyMode != kCloneLyrics && !IsCurrentRegionEmpty()) SelectRegion({});
        ShowLyricHandlesOf(0, 0, 0);
        DoPostUpdateHandler();
        if (LyMode == kAssignByClicks && !LyricToolIsHidden && !InitClickAssign()) LyMode = kTypeIntoScore;
    }

    void LY_exit(TOOL_INIT_MODE mode) {
        CloseOnPageEdit();
        if (mode == kChangeTool) HideClickAssign();
        SelectTable().clr_select();
        LyricBaseLine.Destroy();
        if (mode == kChangeTool) SetLoggedShapeInfo(0, 0, 0);
        SetCurrentIMT(-1);
    }

    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        LyricToolIsHidden = mode == kBorrowTool;
        return LY_init(), true;
    }

    bool DoToolExitHandler(TOOL_INIT_MODE mode) override {
        LY_exit(mode);
        if (mode == kChangeTool && (LyMode == kAdjustSyllables || LyMode == kEditWordExtensions))
            LyMode = kTypeIntoScore;
        return true;
    }

    bool DoPostUpdateHandler() override {
        if (LyMode == kAdjustSyllables) RebuildLyricHandles();
        if (LyMode == kEditWordExtensions) ShowWordExtensionHandles();
        return DoScrollHandler(false);
    }

    bool DoScrollHandler(bool) override {
        RefreshBaseLineWnd(true);
        PlaceOnPageEdit();
        return true;
    }

    bool DoRegionChangeDoneHandler() override {
        if (!IsCurrentRegionEmpty()) mass_update_current();
        return true;
    }

    bool DoChangeViewHandler(int32_t) override { return CloseOnPageEdit(), true; }
    bool DoLayerChangePrepareHandler(int16_t) override { return CloseOnPageEdit(), true; }
    bool DoClickPlayPrepareHandler() override { return CloseOnPageEdit(), true; }
    bool DoSaveFilePrepareHandler() override { return SaveOnPageEdit(), true; }

    // ---- menus

    bool DoAdjustMenusHandler(platform::Menu& menu) override {
        if (menu.id == kEditMenu) LyOnPage_AdjustEditMenu(menu);
        return true;
    }

    // Any other command may change the document, or read it.
    bool DoMenuHandler(const TM_MENU_DATA& chosen) override {
        constexpr Command kLeaveOpen[] = {command("undo"), command("redo"), command("save"), command("svas")};
        if (LyOnPage_EditCommand(chosen.code)) return true;
        if (!std::ranges::count(kLeaveOpen, chosen.code)) CloseOnPageEdit();
        return false;
    }

    // What was typed last is what is taken back.
    bool DoUndoPrepareHandler(const DOCUNDOINFO&) override {
        DOCUNDOINFO typed;
        if (!InterruptTyping() || !typed.GetCurrentUndoInfo(false)) return false;
        TamsorUndo(typed.id);
        NewUpdateMusicView(kUpdateNow);
        return true;
    }
    bool DoUndoDoneHandler(const DOCUNDOINFO& step) override { return GoOnTyping(step), true; }
    bool DoRedoPrepareHandler(const DOCUNDOINFO&) override { return InterruptTyping(); }
    bool DoRedoDoneHandler(const DOCUNDOINFO& step) override { return GoOnTyping(step), true; }

    // ---- mouse and keys

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        switch (LyMode) {
            case kAssignByClicks:
                return LyClick_MouseClickTask(click), true;
            case kTypeIntoScore:
                return LyOnPage_MouseClickTask(click), true;
            case kCloneLyrics:
                return LyClone_MouseClickTask(click), true;
            case kAdjustSyllables:
                return LyAdjust_MouseClickTask(click), true;
            case kEditWordExtensions:
                return LyWordExt_MouseClickTask(click), true;
            case kShiftLyrics:
                if (!click.option) LyShiftEvent(CurrentLyric(), click.point, click.shift);
                return true;
        }
        return false;
    }

    bool DoSetCursorHandler(EHPOINT mouse) override {
        return LyricBaseLine.AdjustCursorAndDrawRollOverIcons(mouse) || LyOnPage_SetCursor(mouse) ||
               IMT_cursor(mouse, {}, SelectTable().pt_select(mouse, true));
    }

    bool DoMouseExitedWindowHandler() override { return LyricBaseLine.Update(), true; }

    // With Ctrl, these are the field's before they are the menus'.
    bool DoKeyDownSearchHandler(const TM_KEYDOWN_DATA& key) override {
        const uint16_t code = key.event.key;
        return GetOnPageText() &&
               (KEYNUDGE::IsNudgeKey(code) || code == platform::kHomeKey || code == platform::kEndKey);
    }

    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        if (LyMode == kTypeIntoScore) return LyOnPage_KeyDownTask(key.event);
        if (LyMode == kAdjustSyllables) return LyAdjust_KeyDownTask(key.virtual_key);
        if (LyMode == kEditWordExtensions) return LyWordExt_KeyDownTask(key);
        return key.shift && KEYNUDGE::IsNudgeKey(key.event.key) &&
               (ExtendMassSelectCurrent(key, false), true);
    }

    // ---- for the selection tool

    bool DoSelectItemHandler(const HitList_Item& item) override {
        if (is_word_extension(item) && !LyricToolIsHidden) {
            SetMode(kEditWordExtensions);
            return UseSmartWordExtensions && LogOnShape(item);
        }
        if (LyMode != kAdjustSyllables && LyMode != kEditWordExtensions) SetMode(kTypeIntoScore);
        return LY_SelectItemTask(item) || dynamic_cast<const Lyric_Att_Smartshape_Object*>(item.report());
    }

    static bool select_to_adjust(const HitList_Item& item) {
        const StValue adjusting(LyMode, kAdjustSyllables);
        return LY_SelectItemTask(item);
    }

    bool DoDragItemPrepareHandler(TM_ITEM_DRAG_BEGIN_DATA& drag) override {
        if (!select_to_adjust(drag.item)) return false;
        drag.helper = std::make_shared<LyricDragHelper>();
        return true;
    }

    bool DoDragItemHandler(const TM_ITEM_DRAG_DATA& step) override { return step.helper != nullptr; }
    bool DoDragItemDoneHandler(TM_ITEM_DRAG_END_DATA&) override { return true; }

    bool DoNudgeItemHandler(const TM_ITEM_NUDGE_DATA& nudge) override {
        return select_to_adjust(nudge.item) && LyAdjust_KeyDownTask(nudge.key);
    }
    bool DoDeleteHandler(const HitList_Item& item) override {
        return select_to_adjust(item) && LyAdjust_KeyDownTask(platform::kDeleteKey);
    }
    bool DoClearHandler(const HitList_Item& item) override {
        return select_to_adjust(item) && LyAdjust_KeyDownTask(platform::kKeypadClearKey);
    }

    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA&) override { return true; }
    bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA&) override { return true; }
};

const RegisteredTool<LyricTool> kLyricTool;
const ToolClaims kLyricClaims{command("cut "), command("copy"), command("past")};

}  // namespace

void SetLyricMode(LyricMode mode) { kLyricTool->SetMode(mode); }
