// The tool that edits how a selected region is played: its key velocities, the times of its notes, its
// controllers and the like, and its tempos.

#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/midi/tool/data_drag.h"
#include "app/midi/tool/lively_warning.h"
#include "app/midi/tool/midi_commands.h"
#include "app/midi/tool/tool_state.h"
#include "app/midi/window/midi_window.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/regions/region_click.h"
#include "app/tools/regions/region_drop.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/time/regions.h"

namespace {

class MIDITool : public EditSelectTool {
public:
    MIDITool() : EditSelectTool(Traits{.id = TTID_MIDI, .menu = kMidiToolMenu, .studio_staves = true}) {}

private:
    bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
        if (mode == kChangeTool) WarnOfLivelyPlayback();
        return EditSelectTool::DoToolInitHandler(mode);
    }

    bool DoAdjustMenusHandler(platform::Menu& menu) override {
        if (menu.id != kMidiToolMenu) return false;
        AdjustMIDIToolMenu(menu);
        return true;
    }

    bool DoMenuHandler(const TM_MENU_DATA& chosen) override {
        if (!MIDICommand(chosen.code)) return EditSelectTool::DoMenuHandler(chosen);
        DisplayMidiMessage();
        return true;
    }

    bool DoRegionChangeDoneHandler() override {
        DisplayMidiMessage();
        return EditSelectTool::DoRegionChangeDoneHandler();
    }

    // On a measure of the selected region, which becomes the one that was clicked if that lies outside.
    bool OpenWindowAt(EHPOINT place) {
        IMTRACKER cell;
        if (HardPointToIMT(place, &cell) < 0) return false;
        const TMXREGION region = GetCurrentRegion(false);
        if (!IsInRegion(region, cell.staff, cell.measure))
            SelectRegion(MakeRegion(cell.staffList, cell.staff, cell.measure, 0, cell.staff, cell.measure,
                                    kMeasureEnd));
        OpenWindow(cell.staff, cell.measure);
        return true;
    }
    void OpenWindow(int16_t staff, int16_t measure) {
        const TMXREGION region = GetCurrentRegion(false);
        midi_window(staff, measure, region.start.measure == region.end.measure);
        DisplayMidiMessage();
    }

    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        if (key.virtual_key != platform::kReturnKey && key.virtual_key != platform::kEnterKey) {
            const bool taken = EditSelectTool::DoKeyDownHandler(key);
            DisplayMidiMessage();
            return taken;
        }
        const TMXREGION region = GetCurrentRegion(false);
        if (!region.IsOrvenaRegionEmpty()) OpenWindow(GetInst(region.start), region.start.measure);
        return true;
    }

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (click.double_click && OpenWindowAt(click.point)) return true;
        const bool taken =
            gMidiTool.drag_copies_data ? DragData(click) : EditSelectTool::DoMouseClickHandler(click);
        DisplayMidiMessage();
        return taken;
    }
    static bool DragData(const TM_MOUSECLICK_DATA& click) {
        RegionDrop drop{.other_documents = false, .insertion = false};
        const RegionClick selecting{
            .point = click.point, .shift = click.shift, .option = click.option, .tap_tempo = true};
        if (!pair_imt_current(selecting, &drop)) return false;
        CopyDroppedMidi(drop.point);
        return true;
    }
};

const RegisteredTool<MIDITool> kMidiTool;

}  // namespace
