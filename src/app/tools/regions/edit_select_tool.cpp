#include "app/tools/regions/edit_select_tool.h"

#include <algorithm>

#include "app/editing/cell_geometry.h"
#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/editing/region_keys.h"
#include "app/shell/commands/commands.h"
#include "app/shell/commands/key_state.h"
#include "app/shell/commands/menu_bar.h"
#include "app/shell/item_messages.h"
#include "app/tools/music_menu.h"
#include "app/tools/regions/clip_commands.h"
#include "app/tools/regions/full_measures.h"
#include "app/tools/regions/programmed_transpositions.h"
#include "app/tools/regions/region_click.h"
#include "app/tools/regions/region_drop.h"
#include "engine/reports/cell.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"

namespace {

constexpr int16_t kRegionMenu = 18050;

int16_t StaffUnderMenu = 0;

constexpr Command kNeedWholeMeasures[] = {
    command("CpyM"), command("PstM"), command("MELa"), command("xMEl"), command("MERt"), command("MSpB"),
    command("MSpN"), command("MSpT"), command("xMSb"), command("xMSn"), command("xMSt"), command("MUEx"),
    command("MUIm"), command("MUMi"), command("MURs"), command("MUTi"), command("xMEn"), command("xMUh"),
    command("xMUi"), command("xMUp"), command("xMUt"), command("xMUx")};

ToolReceiver::Traits WithRegion(ToolReceiver::Traits traits) {
    traits.keeps_region = traits.shows_region = true;
    return traits;
}

}  // namespace

EditSelectTool::EditSelectTool(Traits traits) : TamsorTool(WithRegion(traits)) {}

bool EditSelectTool::DoToolInitHandler(TOOL_INIT_MODE) { return EditSelectTool::DoRegionChangeDoneHandler(); }

bool EditSelectTool::DoToolExitHandler(TOOL_INIT_MODE) { return EditSelectTool::DoRegionChangeDoneHandler(); }

bool EditSelectTool::DoRegionChangeDoneHandler() {
    if (!IsCurrentRegionEmpty()) mass_update_current();
    return true;
}

bool EditSelectTool::DoSelectAllHandler() {
    SetCurrentRegionToEntireDocument(traits().studio_staves);
    mass_update_current();
    return true;
}

bool EditSelectTool::DoMenuHandler(const TM_MENU_DATA& chosen) {
    if (!std::ranges::count(kNeedWholeMeasures, chosen.code) || IsCurrentRegionEmpty()) return false;
    return !MustBeFullMeasures(GetCurrentRegion(false));
}

bool EditSelectTool::DoKeyDownHandler(const TM_KEYDOWN_DATA& key) {
    if (ProgramTransposition(key)) return true;
    switch (key.virtual_key) {
        case platform::kBackspaceKey:
        case platform::kDeleteKey:
        case platform::kKeypadClearKey: {
            if (IsCurrentRegionEmpty()) return true;
            const bool deletes =
                key.virtual_key != platform::kKeypadClearKey && IsStackSelection(GetCurrentRegion(false));
            DoMenuCommand(deletes ? command("MRDe") : command("MECl"));
            return true;
        }
        default:
            return ExtendMassSelectCurrent(key, traits().studio_staves) ||
                   key.virtual_key == platform::kUpKey || key.virtual_key == platform::kDownKey;
    }
}

bool EditSelectTool::DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) {
    RegionDrop drop;
    if (!pair_imt_current({.point = click.point,
                           .shift = click.shift,
                           .option = click.option,
                           .tap_tempo = traits().studio_staves},
                          &drop))
        return false;
    DropCurrentRegion(drop, click.option && GetTamsorKeyState(TMXMODKEY_CONTROL));
    return true;
}

bool EditSelectTool::DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) {
    if (IsCurrentRegionEmpty()) return false;
    menu.command = ChooseFromCommandMenu(kRegionMenu, menu.point);
    return true;
}

bool EditSelectTool::DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& chosen) {
    return DoMenuCommand(chosen.command);
}

bool EditSelectTool::DoStackSelectionHandler(EHPOINT place) {
    TMXREGION region = GetCurrentRegion(false);
    if (region.IsOrvenaRegionEmpty()) return false;
    if (!IsClickInRegion(region, place) || !ForceFullMeasureSelection(region)) SetToStackSelection(region);
    SelectRegion(region);
    return true;
}

bool IsRegionSelected() {
    return DocumentInFront() && GetTamsorToolFromID(GetChosenTool()).traits().shows_region &&
           !IsCurrentRegionEmpty();
}

bool DoRegionSelectForRightMouseUp(EHPOINT place) {
    if (IsClickInRegion(GetCurrentRegion(false), place)) return true;
    if (HitTestIMT(place) < 0) return false;
    pair_imt_current({.point = place, .follows_mouse = false});
    return true;
}

int32_t ChooseFromCommandMenu(int16_t id, EHPOINT place) {
    IMTRACKER cell;
    StaffUnderMenu = HitTestIMT(place, {}, &cell) >= 0 ? cell.staff : int16_t(0);
    return OpenMenuOverMusic(place, id, [](UTamsorContextMenu& menu) { AdjustMenus(*menu.GetPopupMenu()); });
}

int16_t GetClickedStaff() {
    const TMXREGION region = GetCurrentRegion(false);
    const IULIST staves(region.start.list);
    const int16_t slot = staves.GetIUSlotFromInst(StaffUnderMenu, kStaffTrack);
    return slot && slot >= region.start.slot && slot <= region.end.slot ? StaffUnderMenu
                                                                        : GetInst(region.start);
}
