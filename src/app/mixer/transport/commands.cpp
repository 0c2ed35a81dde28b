// The playback options of the MIDI menu.
#include "app/shell/commands/commands.h"

#include "app/dialogs/items/swing_presets.h"
#include "app/mixer/transport/controls.h"
#include "app/mixer/transport/lively.h"
#include "app/mixer/transport/option_dialogs.h"
#include "app/mixer/transport/stored_option.h"
#include "engine/playback/notices.h"
#include "engine/playback/settings/play_defaults.h"
#include "engine/store/options/option_variables.h"
#include "texts/4600-edits.h"

namespace {

CommandRule swing_command(Command code, int16_t entry) {
    const int16_t amount = PopupIndexToSwing(entry);
    const auto run = [amount] {
        transport::store_option(SwingValue, amount, kUndoSwing);
        GetPlaybackControls()->performance.show_document();
    };
    return {.code = code, .run = run, .enabled = DocumentInFront, .checked = [amount] {
                return DocumentInFront() && SwingValue == amount;
            }};
}

void toggle_recorded_performance() {
    PLAYDEFS defaults = LoadPlayDefs();
    TogglePlaybackOptions(defaults);
    PlaybackControls_AdjustContent();
}

void reassign_sounds() {
    Edit edit(kUndoPan);
    if (!LivelyPlaybackPlugin(kReassignSounds)) return;
    edit.end();
    notices::play_setting_changed({});
}

bool has_lively_plugin() { return LivelyPlaybackPlugin != nullptr; }

const Commands kPlaybackOptionCommands{
    {.code = command("PlOp"),
     .run = toggle_recorded_performance,
     .enabled = DocumentInFront,
     .checked = [] { return DocumentInFront() && LoadPlayDefs().flags & kPlaysRecordedTimes; }},
    {.code = command("ClOp"), .run = [] { MetronomeOptionsDialog(nullptr); }, .enabled = DocumentInFront},
    {.code = command("RSOp"), .run = [] { ReceiveSyncDialog(nullptr); }, .enabled = DocumentInFront},
    {.code = command("SVOp"), .run = [] { ReceiveSyncDialog(nullptr); }, .enabled = DocumentInFront},
    swing_command(command("SWno"), 1),
    swing_command(command("SWlt"), 2),
    swing_command(command("SWst"), 3),
    swing_command(command("SWhv"), 4),
    {.code = command("EnHP"),
     .run = [] { ToggleLivelyPlayback(), PlaybackControls_AdjustContent(); },
     .enabled = [] { return DocumentInFront() && has_lively_plugin(); },
     .checked = [] { return DocumentInFront() && LP_OPTIONS::of_document().style != kNoStyle; },
     .offered = has_lively_plugin},
    {.code = command("MIDp"),
     .run = reassign_sounds,
     .enabled = [] { return DocumentInFront() && has_lively_plugin(); },
     .offered = has_lively_plugin},
};

}  // namespace
