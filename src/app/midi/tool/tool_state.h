#pragma once

#include <cstdint>

#include "app/midi/edits/midi_action.h"
#include "engine/score/performance/midi_expressions.h"

// What the MIDI tool was last set to, in all documents and until the program ends.
struct MidiToolState {
    MidiView view = kKeyVelocityView;
    int16_t status = MidiExprs::kController;  // of continuous data
    int16_t controller = 64;
    bool drag_copies_data = false;  // else it copies the music, as with other tools

    // In the MIDI window's graph.
    int key_top = 95;     // one above the highest key that shows
    int tempo_top = 180;  // beats a minute at the upper edge
    bool only_chosen_notes = false;
    bool lists_events = false;  // as text, above the graph of continuous data

    MIDIACTION action(MidiEditKind kind) const { return NewMidiAction(view, kind, status, controller); }
};
inline MidiToolState gMidiTool;
