#include "app/tools/simple_entry/midi_entry.h"

#include "app/shell/commands/commands.h"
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
#include "engine/records/staff_lists.h"
#include "engine/score/frames/layers.h"
#include "engine/score/staves/staff_slots.h"
#include "platform/controls/drawn.h"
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

bool enters_by_midi() { return tool_wants_midi && gSimpleUseMIDI; }

// MIDI thru sounds whichever tool is open, as the staff that has the caret, or else the first one. Ports need
// nothing for it; the internal sound must be held, and is left to others while they are in front.
void KeepThruReady() {
    if (!IsMidiEchoOn()) return;
    if (!enters_by_midi()) {
        if (!GetInternalSpeakerPlayback() || !DocumentInFront()) return;
        if (!platform::program_is_in_front()) return UOrvenaMidiPlayer::DestroyInstance();
    }
    const int16_t staff = caret.inst() ? caret.inst() : GetInstFromIUSlot(kScoreStaves, 1, kStaffTrack);
    SetSmartMidiThruVirtChannel(staff, GetCurrentLayer());
    UOrvenaMidiPlayer::GetInstance().MakeReady(GetVirtualChannel(staff, GetCurrentLayer()));
}

void PollMidiKeyboard() {
    // The input is the performance's, which may be a recording.
    if (HasMidiFeeder()) return void(performance_had_input = true);
    if (std::exchange(performance_had_input, false) || platform::in_the_middle_of_something() ||
        StSimpleAction::InProgress())
        return gMIDIHandler.FlushMIDI();

    if (enters_by_midi()) {
        if (!gMIDIHandler.StartMIDI()) return;
        if (!enters_played_notes || !caret.caretOn || (caret.caretHidden && !HasSimpleSelection()))
            gMIDIHandler.FlushMIDI();
        else
            while (const auto chord = gMIDIHandler.CaptureMidiChord()) EnterPlayedChord(*chord);
    }
    // Last, since getting ready may start MIDI anew, which drops the keys that wait, and lets events in.
    KeepThruReady();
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
    if (HaveMidiInputs()) {
        if (!midi_poll) midi_poll.emplace(PollMidiKeyboard);
        if (!midi_poll->running()) midi_poll->repeat(kMidiPollMs);
    } else if (midi_poll) {
        midi_poll->stop();
    }
    if (!enters_by_midi() || !HaveMidiInputs())
        gMIDIHandler.StopMIDI();
    else if (!HasMidiFeeder())
        gMIDIHandler.StartMIDI();
}
