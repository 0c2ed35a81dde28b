// The tool that draws slurs, hairpins, trills and lines, and shapes them. The lyrics tool borrows it for word
// extensions: it sends DoWordExtDisplayInit whenever the page was drawn, and DoWordExtEditInit before each
// click or key that it hands on.

#include <algorithm>

#include "app/dialogs/context_menu.h"
#include "app/shell/commands/key_state.h"
#include "app/shell/current_view.h"
#include "app/tools/cell_cursor.h"
#include "app/tools/metatool_keys.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "app/tools/shapes/new_shapes.h"
#include "app/tools/shapes/shape_choice.h"
#include "app/tools/shapes/shape_commands.h"
#include "app/tools/shapes/shape_drags.h"
#include "app/tools/tool.h"
#include "engine/reports/highlights.h"
#include "engine/utility/texts/texts.h"
#include "platform/windows/cursors.h"
#include "texts/304-messages.h"

namespace {

// ---- cursors

constexpr int16_t kOnEntriesCursor = 171, kOnNotesCursor = 172, kMoveShapeCursor = 184;

struct CursorsOfPart {
    SSTRACKPART part;
    int16_t above, below;
    int16_t modified_above = above, modified_below = below;  // the contour by Shift, the others by Option
};
constexpr CursorsOfPart kCursorsOfParts[] = {
    {kFirstControlPart, 178, 186, 181, 189}, {kSecondControlPart, 179, 187, 182, 190},
    {kContourPart, 164, 185, 180, 188},      {kOpeningBeforeEndPart, 163, 163},
    {kOpeningBehindStartPart, 192, 192},     {kPeakPart, 183, 191},
};

int16_t cursor_over(const ShapeHandle& handle) {
    const auto cursors = std::ranges::find(kCursorsOfParts, handle.part, &CursorsOfPart::part);
    if (cursors != std::end(kCursorsOfParts)) {
        const bool below = handle.direction == kShapeBelow;
        if (GetTamsorKeyState(handle.part == kContourPart ? TMXMODKEY_SHIFT : TMXMODKEY_OPTION))
            return below ? cursors->modified_below : cursors->modified_above;
        return below ? cursors->below : cursors->above;
    }
    const std::optional<LOGSHAPE> log = handle.part == kEndPart ? handle.load() : std::nullopt;
    const bool level = log && log->TrackingTerminator() && log->shape().has(kHorizontalShape);
    return level ? int16_t(platform::kLeftRightCursor) : kMoveShapeCursor;
}

// ---- clicks

std::vector<ShapeHandle> selected_main_handles() {
    std::vector<ShapeHandle> handles = SelectedShapeHandles();
    std::erase_if(handles, [](const ShapeHandle& handle) { return handle.part != kWholePart; });
    return handles;
}

void click_shape_handle(SELECTIONS& record, const TM_MOUSECLICK_DATA& click) {
    const ShapeHandle handle = ShapeHandleOf(record);
    if (handle.part == kWholePart) {
        SelectTable().ShiftSelect(record, click.shift);
        const std::vector<ShapeHandle> chosen = selected_main_handles();
        if (!record.selected && !chosen.empty()) return SelectTable().sel_update();
        if (chosen.size() > 1)
            return LogOffShape(), SelectTable().sel_update(), DragSelectedShapes(click.point);
    }
    if (LogOnShape(handle)) EditLogShape(handle, click);
}

void select_shapes_with_band(const TM_MOUSECLICK_DATA& click) {
    SelectTable().DragSelectHandles(click.point, !click.shift);
    const std::vector<ShapeHandle> all = SelectedShapeHandles(), main = selected_main_handles();
    if (main.size() > 1) return LogOffShape();
    if (!all.empty()) return void(LogOnShape(main.empty() ? all.front() : main.front()));
    SetLoggedShapeInfo(0, 0, 0);
    LogOffShape();
}

// ---- keys

bool press_flip_key(const TM_KEYDOWN_DATA& key) {
    if (key.control || key.command || key.option != key.shift) return false;
    return DoSmartShapeMenuCommand(key.option ? platform::command("SSAu") : platform::command("SSFl"));
}

// The segment stays selected.
void leave_logged_shape() {
    if (!IsShapeLogged()) return;
    ShapeHandle handle = SelectedShapeHandles().front();
    handle.part = kWholePart;
    LogOnShape(handle);
    LogOffShape();
}

class SmartShapeTool : public TamsorTool {
public:
    SmartShapeTool() : TamsorTool({.id = TTID_SmartShapes}) {}

    bool OffersButton(TMXTOOLID button) const override {
        return button != SmartCustomLineTool ||
               (GetCurrentMusicView() && DefaultLineStyleOf(kCustomLineShape));
    }

private:
    // ---- opening, closing and drawing

    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        return SmartShapeToolInit(mode == kBorrowTool ? kShapesHidden : kShapesShown), true;
    }
    bool DoToolExitHandler(TOOL_INIT_MODE) override { return SmartShapeToolExit(), SetCurrentIMT(-1), true; }
    bool DoWordExtDisplayInitHandler() override { return SmartShapeToolInit(kWordExtensions), true; }
    bool DoWordExtEditInitHandler() override {
        return SmartShapeToolInit(kWordExtensions), LogOnLastShape(), true;
    }

    bool DoUpdateDoneHandler() override { return BuildSmartShapeSel(), true; }
    bool DoViewPercHandler(int16_t) override { return LogOffShape(), true; }
    bool DoPaletteClickHandler(const TM_PALETTE_DATA&) override { return true; }
    bool DoPaletteDoubleClickHandler(const TM_PALETTE_DATA&) override { return true; }

    bool DoSetCursorHandler(EHPOINT mouse) override {
        if (const SELECTIONS* record = SelectTable().pt_select(mouse))
            return SetMacCursor(cursor_over(ShapeHandleOf(*record))), true;
        const ATTACHMODE mode = SmartShapeAttachMode.GetAttachmentMode(GetPaletteShapeType(true, 0));
        if (!HitTestMusicView(mouse) || (mode != kAttachToEntries && mode != kAttachToNotes))
            return IMT_cursor(mouse);
        SetMacCursor(mode == kAttachToEntries ? kOnEntriesCursor : kOnNotesCursor);
        return true;
    }

    // ---- mouse, keys and menus

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (SELECTIONS* record = SelectTable().pt_select(click.point))
            click_shape_handle(*record, click);
        else if (click.double_click && GetShapeToolMode() == kShapesShown)
            CreateShape(click, uint16_t(GetMetaToolKey(click)));
        else
            select_shapes_with_band(click);
        return true;
    }

    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) override {
        SELECTIONS* record = SelectTable().pt_select(click.point);
        if (!record) return false;
        const ShapeHandle clicked = ShapeHandleOf(*record);
        if (!record->selected && !(click.shift && clicked.part == kWholePart)) SelectTable().deselect();
        record->selected = true;
        IsLoggedSegment(clicked) ? void(LogOnShape(clicked)) : LogOffShape();
        SelectTable().sel_update();
        const platform::Command chosen = SmartShape_ContextMenu(click.point);
        SmartShape_DoContextMenuCmd(chosen, clicked);
        return chosen != UTamsorContextMenu::kNothingChosen;
    }

    bool DoKeyDownSearchHandler(const TM_KEYDOWN_DATA& key) override {
        return key.virtual_key == platform::kEscapeKey && IsShapeLogged();
    }

    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        if (IsMetaToolRecordEvent(key) && GetMetaToolKey(key, true))
            return RecordShapeMetaTool(uint16_t(GetMetaToolKey(key, true))), false;
        const SELECTIONS* first = SelectTable().NextSelect(nullptr, true);
        if (KEYNUDGE::IsNudgeKey(key.virtual_key))
            return NudgeSelectedShapes(key.virtual_key, key.shift, key.option), first != nullptr;
        if (key.base_key && key.base_key == HardGetString(kFlipLetter)[0]) return press_flip_key(key);
        switch (key.virtual_key) {
            case platform::kEnterKey:
            case platform::kReturnKey:
                if (first && !IsShapeLogged()) LogOnShape(ShapeHandleOf(*first));
                return true;
            case platform::kBackspaceKey:
            case platform::kDeleteKey:
                return DeleteSelectedShapes(), true;
            case platform::kTabKey:
                return SelectNextShapeHandle(key.shift), true;
            case platform::kEscapeKey:
                return leave_logged_shape(), true;
            case platform::kKeypadClearKey:
                return ResetSelectedShapes(), true;
        }
        return false;
    }

    bool DoSelectAllHandler() override {
        LogOffShape();
        SelectTable().sel_all();
        SelectTable().sel_update();
        return true;
    }

    bool DoMenuHandler(const TM_MENU_DATA& menu) override { return DoSmartShapeMenuCommand(menu.code); }

    // ---- for the selection tool

    bool DoSelectItemHandler(const HitList_Item& item) override { return LogOnShape(item), true; }

    bool DoDragItemPrepareHandler(TM_ITEM_DRAG_BEGIN_DATA& drag) override {
        if (!LogOnShape(drag.item)) return false;
        drag.helper = std::make_shared<SegmentDragHelper>(SelectedShapeHandles().front());
        return true;
    }
    bool DoDragItemHandler(const TM_ITEM_DRAG_DATA&) override { return true; }
    bool DoDragItemDoneHandler(TM_ITEM_DRAG_END_DATA& drag) override { return drag.helper.reset(), true; }

    bool DoNudgeItemHandler(const TM_ITEM_NUDGE_DATA& nudge) override {
        return LogOnShape(nudge.item) && (NudgeSelectedShapes(nudge.key, false, false), true);
    }
    bool DoDeleteHandler(const HitList_Item& item) override {
        return LogOnShape(item) && (DeleteSelectedShapes(), true);
    }

    bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) override {
        if (!LogOnShape(menu.item)) return false;
        menu.command = SmartShape_ContextMenu(menu.point);
        menu.switch_tool = menu.command == platform::command("xShE");
        return true;
    }

    bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& chosen) override {
        if (!LogOnShape(chosen.item)) return false;
        SmartShape_DoContextMenuCmd(chosen.command, SelectedShapeHandles().front());
        return true;
    }
};

const RegisteredTool<SmartShapeTool> kSmartShapeTool;

}  // namespace
