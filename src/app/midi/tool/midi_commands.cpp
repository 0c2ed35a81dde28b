#include "app/midi/tool/midi_commands.h"

#include <algorithm>
#include <iterator>
#include <optional>

#include "app/editing/current_region.h"
#include "app/editing/mass_edit.h"
#include "app/midi/edits/edit_dialogs.h"
#include "app/midi/tool/picked_music.h"
#include "app/midi/tool/tool_state.h"
#include "app/shell/message_bar.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/texts.h"
#include "texts/135-midi-tool.h"

namespace {

using platform::command;
using platform::Command;

constexpr struct EditCommand {
    Command code;
    MidiEditKind kind;
} kEditCommands[] = {
    {command("MIst"), MidiEditKind::kSetTo},     {command("MIsc"), MidiEditKind::kScale},
    {command("MIad"), MidiEditKind::kAdd},       {command("MI% "), MidiEditKind::kPercent},
    {command("MIli"), MidiEditKind::kLimit},     {command("MIfe"), MidiEditKind::kAlterFeel},
    {command("MIra"), MidiEditKind::kRandomize},
};
constexpr Command kDragMovesMusic = command("MIdm"), kDragCopiesData = command("MIdi");
constexpr MidiView kViews[] = {kKeyVelocityView, kNoteDurationsView, kContinuousDataView, kTempoView};

// The tap-tempo staff has nothing but tempos.
bool has_data(const TMXREGION& region) {
    if (region.IsOrvenaRegionEmpty()) return false;
    const bool only_tempo = GetInst(region.start) == kTapTempoStaff && GetInst(region.end) == kTapTempoStaff;
    return !only_tempo || gMidiTool.view == kTempoView;
}

TMXREGION region_to_edit() {
    const StPickedMusic* picked = StPickedMusic::current();
    if (!picked) return GetCurrentRegion(false);
    return picked->get() ? picked->get()->region : TMXREGION();
}
const MidiSelection* selection_to_edit() {
    const StPickedMusic* picked = StPickedMusic::current();
    return picked && picked->get() ? &picked->get()->selection : nullptr;
}

void choose_view(MidiView view) {
    if (view == kContinuousDataView && !MIDIExpressionDialog(gMidiTool.status, gMidiTool.controller, false))
        return;
    gMidiTool.view = view;
}

// Set To starts from what the picked notes have, if that is the same for all.
void begin_with_common_values(MIDIACTION& action) {
    std::optional<PERFDATA> first;
    for (const auto& [entry, id] : selection_to_edit()->notes) {
        const PERFDATA data(entry, id);
        if (!first) first = data;
        if (action.view == kKeyVelocityView
                ? data.velocityOffset != first->velocityOffset
                : data.startOffset != first->startOffset || data.durationOffset != first->durationOffset)
            return;
    }
    if (!first) return;
    if (action.view == kKeyVelocityView)
        action.value1 = std::clamp(primeAMP + first->velocityOffset, 0, 127);
    else
        action.value1 = first->startOffset, action.value2 = first->durationOffset;
}

void edit_region(MidiEditKind kind) {
    const TMXREGION region = region_to_edit();
    if (!has_data(region)) return;
    MIDIACTION action = gMidiTool.action(kind);
    if (kind == MidiEditKind::kSetTo && selection_to_edit()) begin_with_common_values(action);
    if (!AskForMidiEdit(action, GetVirtualChannel(GetInst(region.start), 0))) return;
    CancellableEdit edit(MidiEditName(action));
    if (EditMidi(region, action, selection_to_edit())) edit.end();
}

void clear_region() {
    const TMXREGION region = region_to_edit();
    if (!has_data(region)) return;
    CancellableEdit edit(MidiClearName(gMidiTool.view));
    if (ClearMidi(region, gMidiTool.action(MidiEditKind::kSetTo), selection_to_edit())) edit.end();
}

}  // namespace

bool MIDICommand(Command code) {
    const auto* edit = std::ranges::find(kEditCommands, code, &EditCommand::code);
    if (edit != std::end(kEditCommands))
        edit_region(edit->kind);
    else if (std::ranges::count(kViews, MidiView(code)))
        choose_view(MidiView(code));
    else if (code == kClearMidi)
        clear_region();
    else if (code == kDragMovesMusic || code == kDragCopiesData)
        gMidiTool.drag_copies_data = code == kDragCopiesData;
    else
        return false;
    return true;
}

void AdjustMIDIToolMenu(platform::Menu& menu) {
    const bool data = has_data(region_to_edit());
    const auto set = [&menu](Command code, bool enabled, bool checked = false) {
        if (platform::MenuItem* item = menu.find(code)) item->enabled = enabled, item->checked = checked;
    };
    for (const MidiView view : kViews) set(view, true, view == gMidiTool.view);
    for (const auto& [code, kind] : kEditCommands) set(code, data && HasMidiEdit(gMidiTool.view, kind));
    set(kClearMidi, data);
    for (const Command code : {kShowOnlyPicked, kEditNote, kPlayStaff}) set(code, false);
    set(kDragMovesMusic, true, !gMidiTool.drag_copies_data);
    set(kDragCopiesData, true, gMidiTool.drag_copies_data);
}

void DisplayMidiMessage() {
    if (IsCurrentRegionEmpty() || gMidiTool.view == kTempoView) return HardResetMessage();
    HardMessage(gMidiTool.view == kNoteDurationsView ? kEditsNoteTimes
                : gMidiTool.view == kKeyVelocityView ? kEditsKeyVelocities
                                                     : kEditsContinuousData);
}
