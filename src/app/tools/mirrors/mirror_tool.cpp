// The tool for mirrors, which show the music of other measures, and for placeholders. This edition refuses
// it.

#include "app/editing/cell_geometry.h"
#include "app/editing/current_region.h"
#include "app/shell/commands/commands.h"
#include "app/shell/commands/key_state.h"
#include "app/shell/current_view.h"
#include "app/tools/mirrors/mirror_edits.h"
#include "app/tools/regions/clip_commands.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/regions/full_measures.h"
#include "app/tools/regions/region_click.h"
#include "app/tools/regions/region_drop.h"
#include "app/tools/selection_table.h"
#include "engine/records/tags.h"
#include "engine/reports/cell.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"

namespace {

constexpr int16_t kMirrorToolMenu = 422;
constexpr int16_t kPlaceHolderIcon = 918, kMirrorIcon = 919;

// What a drag of the selected music leaves at its end: copies, or else mirrors of it.
bool DragMakesMirrors = false;

// Icons that show which cells are no ordinary music.
void show_icons() {
    SelectTable().Rebuild([](SELTABLE& table) {
        for (int16_t i = 0; const IMTREPORT* report = GetIMTReport(i); ++i) {
            const IMTRACKER& cell = report->cell;
            const CellMusic music = MusicOfCell(cell.staff, cell.measure);
            if (music != CellMusic::kMirror && music != CellMusic::kPlaceHolder) continue;
            constexpr DUNIT kFromLeft = 24;
            const bool mirror = music == CellMusic::kMirror;
            SELECTIONS& icon = table.AddSelect({.cmper1 = uint16_t(cell.staff),
                                                .cmper2 = uint16_t(cell.measure),
                                                .tag = kFrameTag,
                                                .data0 = mirror ? kMirrorIcon : kPlaceHolderIcon});
            icon.shape = kIconHandle;
            icon.handle = {cell.CalcHardStaffMidpointVert(),
                           mirror ? cell.CalcHardStaffMidpointHorz() : cell.GetHardLeft() + kFromLeft};
        }
    });
}

class MirrorTool : public EditSelectTool {
public:
    MirrorTool() : EditSelectTool(TTID_Mirror, kMirrorToolMenu) {}

private:
    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        show_icons();
        return EditSelectTool::DoToolInitHandler(mode);
    }

    bool DoToolExitHandler(TOOL_INIT_MODE mode) override {
        SelectTable().clr_select();
        return EditSelectTool::DoToolExitHandler(mode);
    }

    bool DoPostUpdateHandler() override { return show_icons(), true; }

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        IMTRACKER cell;
        if (click.double_click && !click.option && HitTestIMT(click.point, {}, &cell) >= 0)
            return EditCellMusic(cell.staff, cell.measure, click.shift), true;
        RegionDrop drop{.other_documents = !DragMakesMirrors, .insertion = !DragMakesMirrors};
        if (!pair_imt_current({.point = click.point, .shift = click.shift, .option = click.option}, &drop))
            return true;
        if (!DragMakesMirrors)
            DropCurrentRegion(drop, click.option && GetTamsorKeyState(TMXMODKEY_CONTROL));
        else if (MustBeFullMeasures(GetCurrentRegion(false)))
            MMCopyMirror(drop.point);
        return true;
    }

    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        const TMXREGION region = GetCurrentRegion(false);
        const bool opens = key.virtual_key == platform::kReturnKey || key.virtual_key == platform::kEnterKey;
        if (!opens || region.IsOrvenaRegionEmpty()) return EditSelectTool::DoKeyDownHandler(key);
        return EditCellMusic(GetInst(region.start), region.start.measure, key.shift), true;
    }
};

const RegisteredTool<MirrorTool> kMirrorTool;

const Commands kMirrorToolCommands{
    {.code = command("miDC"),
     .run = [] { DragMakesMirrors = false; },
     .checked = [] { return !DragMakesMirrors; }},
    {.code = command("miDM"),
     .run = [] { DragMakesMirrors = true; },
     .checked = [] { return DragMakesMirrors; }},
};

}  // namespace
