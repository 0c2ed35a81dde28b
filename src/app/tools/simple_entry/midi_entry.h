#pragma once

// Chords from the MIDI keyboard are entered at the caret while the tool wants them, the option is on, and the
// MIDI system has an input.

void SetSimpleEntryListens(bool to_midi);
// The option or the MIDI system has changed.
void UpdateMidiEntry();

// Who plays on when a recording has ended adds nothing to it: that is only heard, until they type or click.
void EnterPlayedNotes(bool wanted);
