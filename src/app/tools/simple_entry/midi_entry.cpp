#include "app/tools/simple_entry/midi_entry.h"

#include "app/shell/life/start_up.h"
#include "app/tools/simple_entry/asks.h"
#include "app/tools/simple_entry/edited_frame.h"
#include "app/tools/simple_entry/entering.h"
#include "app/tools/simple_entry/new_entries.h"
#include "app/tools/simple_entry/options.h"
#include "app/tools/simple_entry/selected_entry.h"
#include "app/tools/simple_entry/view_state.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/audition.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/score/frames/layers.h"
#include "platform/event_loop.h"

namespace {

using simple_entry::caret;

constexpr int kMidiPollMs = 50;

KCMidiHandler gMIDIHandler;
bool tool_wants_midi = false;
bool performance_had_input = false;
bool enters_played_notes = true;
std::optional<platform::Timer> midi_poll;

// While keys work on the selection, the chord takes the selected entry's place.
void EnterPlayedChord(const PlayedChord& chord) {
    const StSimpleAction action;
    EndRepeatsOtherThan(0);
    if (caret.caretHidden) {
        EditedFrame frame(gSimpleSelInst, gSimpleSelMeas);
        if (const TENTRY* selected = frame.entry(frame.IndexOf(TENTRY::selEntNum)))
            caret.SetCaretLocation(frame.staff, frame.measure, selected->elldur);
    }
    ActUnlessRefused([&] { return CreateSimpleEntry(chord); });
    caret.SetHideCaret(false);
}

void PollMidiKeyboard() {
    // The input is the performance's, which may be a recording.
    if (HasMidiFeeder()) return void(performance_had_input = true);
    if (std::exchange(performance_had_input, false) || platform::in_the_middle_of_something() ||
        StSimpleAction::InProgress())
        return gMIDIHandler.FlushMIDI();

    if (!gMIDIHandler.StartMIDI()) return;
    if (!enters_played_notes || !caret.caretOn || (caret.caretHidden && !HasSimpleSelection()))
        gMIDIHandler.FlushMIDI();
    else
        while (const auto chord = gMIDIHandler.CaptureMidiChord()) EnterPlayedChord(*chord);

    // Last, since getting ready may start MIDI anew, which drops the keys that wait, and lets events in.
    if (IsMidiEchoOn() && caret.inst()) {
        SetSmartMidiThruVirtChannel(caret.inst(), GetCurrentLayer());
        UOrvenaMidiPlayer::GetInstance().MakeReady(GetVirtualChannel(caret.inst(), GetCurrentLayer()));
    }
}

const StartUpStep kMidiEntryEnds(Stage::kTools, {}, [] {
    SetSimpleEntryListens(false);
    midi_poll.reset();
});

}  // namespace

void SetSimpleEntryListens(bool to_midi) {
    tool_wants_midi = to_midi;
    UpdateMidiEntry();
}

void EnterPlayedNotes(bool wanted) { enters_played_notes = wanted; }

void UpdateMidiEntry() {
    if (tool_wants_midi && gSimpleUseMIDI && HaveMidiInputs()) {
        if (!midi_poll) midi_poll.emplace(PollMidiKeyboard);
        if (!midi_poll->running()) midi_poll->repeat(kMidiPollMs);
        if (!HasMidiFeeder()) gMIDIHandler.StartMIDI();
    } else {
        if (midi_poll) midi_poll->stop();
        gMIDIHandler.StopMIDI();
    }
}
