// The tool for the staves of the score: their places, names, groups and styles. This edition refuses it: a
// person finds Staff in the menu of a region.

#include "app/editing/cell_geometry.h"
#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/settings/staves/add_staves_dialog.h"
#include "app/shell/commands/commands.h"
#include "app/shell/commands/key_state.h"
#include "app/shell/current_view.h"
#include "app/shell/item_messages.h"
#include "app/tools/metatool_keys.h"
#include "app/tools/nudges.h"
#include "app/tools/regions/clip_commands.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/regions/region_click.h"
#include "app/tools/regions/region_drop.h"
#include "app/tools/selection_table.h"
#include "app/tools/staves/handle_commands.h"
#include "app/tools/staves/staff_edits.h"
#include "app/tools/staves/staff_moves.h"
#include "app/tools/staves/style_bars.h"
#include "engine/layout/passes/names.h"
#include "engine/reports/cell.h"
#include "engine/score/marks/metatools.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "platform/texts.h"
#include "texts/1000-staff-edits.h"

namespace {

constexpr int16_t kStaffToolMenu = 416;

bool score_is_current() { return !CurrOrvenaDocClass::CurrentOrvenaPart; }

void drag_selected(const StaffItem& taken, EHPOINT start) {
    taken.is_staff() ? DragStaves(start) : DragNamesAndBrackets(start);
}

class StaffTool : public EditSelectTool {
public:
    StaffTool() : EditSelectTool(TTID_Staff, kStaffToolMenu) {}

private:
    // ---- opening, closing and drawing

    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        hidden_ = mode == kBorrowTool;
        SelectTable().clr_select();
        ShowAll();
        if (!hidden_) SelectStavesOfRegion();
        return EditSelectTool::DoToolInitHandler(mode);
    }

    bool DoToolExitHandler(TOOL_INIT_MODE mode) override {
        SelectTable().clr_select();
        StyleBarsOnPage().Hide();
        return EditSelectTool::DoToolExitHandler(mode);
    }

    bool DoPostUpdateHandler() override { return ShowAll(), true; }

    void ShowAll() {
        BuildStaffHandles(hidden_);
        ShowStaffStyleList && !hidden_ ? StyleBarsOnPage().Build() : StyleBarsOnPage().Hide();
    }

    // ---- its button

    bool DoPaletteClickHandler(const TM_PALETTE_DATA& click) override {
        if (!score_is_current() || !(click.modifiers & platform::kOption)) return false;
        const NewStavesAnswer wanted = AddStavesDialog(kScoreStaves);
        if (wanted.count > 0) AddStavesAndUpdate(wanted.count, wanted.separation, 0);
        return true;
    }

    bool DoPaletteDoubleClickHandler(const TM_PALETTE_DATA&) override {
        if (!score_is_current()) return false;
        if (TestTamsorKeyStateChar('A')) return AddRemoveAudioTrack(false), true;
        return AddStavesAndUpdate(1, GetDefaultStaffSepar(), 0), true;
    }

    // ---- mouse

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (SELECTIONS* handle = SelectTable().pt_select(click.point))
            return ClickHandle(*handle, click), true;
        if (StyleBarsOnPage().Select(click.point, click.shift)) {
            SelectTable().deselect(), SelectTable().sel_update();
            return SelectRegion({}), true;
        }
        if (IMTRACKER cell; click.double_click && HitTestIMT(click.point, {}, &cell) >= 0)
            return DoStaffAttrDlg(cell.staffList, cell.slot), true;
        ClickMusic(click);
        return true;
    }

    static void ClickHandle(SELECTIONS& handle, const TM_MOUSECLICK_DATA& click) {
        const StaffItem item = ItemOf(handle);
        StyleBarsOnPage().Deselect();
        TakeStaffHandle(handle, click.shift && !click.double_click);
        const bool drags = handle.selected;
        SelectRegion({});
        if (click.double_click)
            EditStaffItem(item);
        else if (drags)
            drag_selected(item, click.point);
    }

    // Selects music, and with it the staves that it lies on; or all handles within a rubber band.
    static void ClickMusic(const TM_MOUSECLICK_DATA& click) {
        EHRECT band;
        RegionDrop drop;
        const RegionClick on_region{
            .point = click.point, .shift = click.shift, .option = click.option, .band = &band};
        if (pair_imt_current(on_region, &drop))
            DropCurrentRegion(drop, click.option && GetTamsorKeyState(TMXMODKEY_CONTROL));
        if (SelectTable().SelectHandlesInRect(band, !click.shift)) return SettleStaffSelection();
        SelectTable().sel_update();
        SelectStavesOfRegion();
    }

    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override {
        if (SELECTIONS* handle = SelectTable().pt_select(click.point)) {
            const StaffItem item = ItemOf(*handle);
            TakeStaffHandle(*handle, false);
            return DoStaffItemCommand(item, ChooseForStaffItem(item, click.point)), true;
        }
        if (StyleBarsOnPage().At(click.point)) {
            StyleBarsOnPage().Select(click.point, false);
            return ChooseForStyleBar(click.point), true;
        }
        return DoRegionSelectForRightMouseUp(click.point) && (ChooseForStyledRegion(click.point), true);
    }

    // ---- keys

    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        const int32_t code = key.virtual_key;
        const bool handled = DoOwnKey(key) || EditSelectTool::DoKeyDownHandler(key);
        if (key.shift && (code == platform::kUpKey || code == platform::kDownKey ||
                          code == platform::kPageUpKey || code == platform::kPageDownKey))
            SelectStavesOfRegion();
        return handled;
    }

    static bool DoOwnKey(const TM_KEYDOWN_DATA& key) {
        const int32_t code = key.virtual_key;
        const bool region = !IsCurrentRegionEmpty();
        if (METASTAFFSTYLE preset; IsMetaToolActivateEvent(key, region) &&
                                   preset.LoadMetaToolRecord(uint16_t(GetMetaToolKey(key, region))))
            return DoStaffStyleApply(preset.number), true;
        if (code == platform::kReturnKey || code == platform::kEnterKey) {
            if (const std::vector<StaffItem> items = SelectedStaffItems(); !items.empty())
                EditStaffItem(items.front());
            return true;
        }
        if (KEYNUDGE::IsNudgeKey(code) && !key.shift && !region) return NudgeStaffItems(code), true;
        if ((code == platform::kBackspaceKey || code == platform::kDeleteKey) && (!region || key.shift))
            return DoStaffDelete(), true;
        return code == platform::kKeypadClearKey && !region && (DoStaffClear(), true);
    }

    bool DoSelectAllHandler() override {
        EditSelectTool::DoSelectAllHandler();
        SelectTable().sel_all();
        SettleStaffSelection();
        return true;
    }

    // ---- for the selection tool, which has a name or a bracket

    bool DoSelectItemHandler(const HitList_Item& item) override { return SelectStaffItem(item); }

    bool DoDragItemPrepareHandler(TM_ITEM_DRAG_BEGIN_DATA& drag) override {
        if (!SelectStaffItem(drag.item)) return false;
        drag.helper = std::make_shared<StaffItemDragHelper>(kUndoMoveStaffName);
        return true;
    }

    bool DoDragItemHandler(const TM_ITEM_DRAG_DATA& step) override {
        const auto* helper = dynamic_cast<const StaffItemDragHelper*>(step.helper.get());
        return helper && (helper->MoveTo(step.drag.total.dots), true);
    }

    bool DoNudgeItemHandler(const TM_ITEM_NUDGE_DATA& nudge) override {
        return SelectStaffItem(nudge.item) && (NudgeStaffItems(nudge.key), true);
    }
    bool DoDeleteHandler(const HitList_Item& item) override {
        return SelectStaffItem(item) && (DoStaffDelete(), true);
    }
    bool DoClearHandler(const HitList_Item& item) override {
        return SelectStaffItem(item) && (ResetSelectedPlaces(), true);
    }

    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) override {
        if (!SelectStaffItem(menu.item)) return EditSelectTool::DoItemContextMenuDisplayHandler(menu);
        if (const std::vector<StaffItem> items = SelectedStaffItems(); !items.empty())
            menu.command = ChooseForStaffItem(items.front(), menu.point);
        return true;
    }

    bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& chosen) override {
        if (!SelectStaffItem(chosen.item)) return EditSelectTool::DoItemContextMenuCommandHandler(chosen);
        const std::vector<StaffItem> items = SelectedStaffItems();
        return !items.empty() && DoStaffItemCommand(items.front(), chosen.command);
    }

    bool hidden_ = false;  // borrowed: the handles don't show
};

const RegisteredTool<StaffTool> kStaffTool;

// ---- its menu

bool selected_staff_can_go() { return score_is_current() && IsStaffSelected(); }

void edit_first_staff() {
    for (const StaffItem& item : SelectedStaffItems())
        if (item.is_staff()) return void(EditStaffItem(item));
    DoStaffAttrDlg(GetViewStaffList(), 0);
}

void sort_staves() {
    const SELECTIONS* handle = SelectTable().NextSelect(nullptr, IsStaffSelected());
    DoSortStaves(handle ? ItemOf(*handle).list : GetViewStaffList());
}

// Names come, or bars and handles.
CommandRule option(Command code, bool& value, bool (*enabled)() = nullptr) {
    return {.code = code,
            .run =
                [&value] {
                    value = !value;
                    CurrentTool().Reset();
                    NewUpdateMusicView(kUpdateSoon);
                },
            .enabled = enabled,
            .checked = [&value] { return value; }};
}

const Commands kStaffToolCommands{
    {.code = command("stAt"), .run = edit_first_staff},
    {.code = command("stDe"), .run = [] { DoStaffDelete(ShiftHeld()); }, .enabled = selected_staff_can_go},
    {.code = command("stDR"), .run = [] { DoStaffDelete(); }, .enabled = selected_staff_can_go},
    {.code = command("stSt"), .run = sort_staves},
    {.code = command("stAS"),
     .run = [] { g_bAutoSortStaves = !g_bAutoSortStaves; },
     .checked = [] { return g_bAutoSortStaves; }},
    {.code = command("stSA"), .run = [] { DoStaffStyleApply(0); }, .enabled = CanStyleRegion},
    {.code = command("stSC"), .run = DoStaffStyleClear, .enabled = CanStyleRegion},
    {.code = command("stSR"),
     .run = [] { DoMenuCommand(command("xSyR")); },
     .enabled = [] { return !score_is_current() && CanStyleRegion(); }},
    option(command("stSL"), ShowStaffStyleList),
    option(command("stSN"), ShowStaffStyleNames, [] { return ShowStaffStyleList; }),
    option(command("stSS"), ShowDefaultStaffNames),
    option(command("stSG"), ShowDefaultGroupNames),
};

}  // namespace
