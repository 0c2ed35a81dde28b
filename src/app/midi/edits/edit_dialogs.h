#pragma once

#include <cstdint>

struct MIDIACTION;

// Asks how an edit is to be done. False after Cancel, and when there is no such edit of the action's data.
bool AskForMidiEdit(MIDIACTION& action, int16_t virtual_channel = 0);

// Asks for a kind of continuous data: a MidiExprs::Status, and a controller's number.
bool MIDIExpressionDialog(int16_t& status, int16_t& controller, bool only_controllers);
