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

    MIDIACTION action(MidiEditKind kind) const { return NewMidiAction(view, kind, status, controller); }
};
inline MidiToolState gMidiTool;
