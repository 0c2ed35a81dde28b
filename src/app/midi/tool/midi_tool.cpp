// The tool that edits how a selected region is played: its key velocities, the times of its notes, its
// controllers and the like, and its tempos.

#include "app/editing/region_highlight.h"
#include "app/midi/tool/data_drag.h"
#include "app/midi/tool/lively_warning.h"
#include "app/midi/tool/midi_commands.h"
#include "app/midi/tool/tool_state.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/regions/region_click.h"
#include "app/tools/regions/region_drop.h"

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

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (!gMidiTool.drag_copies_data) return EditSelectTool::DoMouseClickHandler(click);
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
