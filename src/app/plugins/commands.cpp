// The commands that plug-ins carry out. Menus show them only while their plug-in is there.
#include "app/shell/commands/commands.h"

#include "app/editing/current_region.h"
#include "app/plugins/internal_plug_ins.h"
#include "app/tools/regions/edit_select_tool.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/4600-edits.h"

namespace {

CommandRule plug_in_command(Command code, INTERNAL_PLUGIN_ID id, std::function<void()> run,
                            bool (*enabled)() = DocumentInFront) {
    return {.code = code,
            .run = std::move(run),
            .enabled = [=] { return GetInternalPlugin(id) && enabled(); },
            .offered = [id] { return GetInternalPlugin(id) != nullptr; }};
}

// One step, whatever the plug-in does, and none when it fails.
void edit_by_plug_in(INTERNAL_PLUGIN_ID id, int16_t command) {
    Edit edit(kUndoPlugIn, kNoTool, true);
    if (InvokePlugin(id, command)) edit.end();
}

void harmonize() {
    Edit edit(kUndoPlugIn, kNoTool, true);
    const TMXREGION region = GetCurrentRegion(false);
    if (!InvokePlugin(kHarmonyPlugIn, 0)) return;
    SetCurrentRegion(region);
    ApplyAutomaticSpacing(region);
    Force_UpdateLayout(false);
    edit.end();
}

std::vector<CommandRule> region_commands() {
    const struct {
        Command code;
        INTERNAL_PLUGIN_ID id;
        int16_t command = 0;
    } rows[] = {
        {command("MEmm"), kTempoMarkingsPlugIn}, {command("MEdg"), kDrumGroovePlugIn},
        {command("MEaS"), kSlashNotationPlugIn}, {command("MErS"), kSlashNotationPlugIn, 1},
        {command("MEcC"), kCodaSystemPlugIn},    {command("MEas"), kMelismaSlursPlugIn},
        {command("MEcA"), kChordAnalysisPlugIn},
    };
    std::vector<CommandRule> rules;
    for (const auto& row : rows)
        rules.push_back(plug_in_command(
            row.code, row.id, [row] { edit_by_plug_in(row.id, row.command); }, IsRegionSelected));
    rules.push_back(plug_in_command(command("MEah"), kHarmonyPlugIn, harmonize, IsRegionSelected));
    return rules;
}

const Commands kRegionPlugInCommands(region_commands());

const Commands kPlugInCommands{
    plug_in_command(command("TSaR"), kTextSearchPlugIn, [] { InvokePlugin(kTextSearchPlugIn, 0); }),
    plug_in_command(command("eXML"), kMusicXmlPlugIn, [] { InvokePlugin(kMusicXmlPlugIn, 2); }),
    plug_in_command(
        command("scMg"), kScoreMergingPlugIn, [] { InvokePlugin(kScoreMergingPlugIn, 0); },
        [] { return true; }),
    plug_in_command(command("MEsD"), kSystemDividersPlugIn,
                    [] { edit_by_plug_in(kSystemDividersPlugIn, 0); }),
};

}  // namespace
