#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// MIDI keys as a person reads and types them.

// What key 60 is called: C4 with 0, C5 with 12, C3 with -12.
extern int16_t PitchRepresentationValue;
// Whether dialogs show names or numbers.
extern bool MIDIPitchesAsNames;
inline bool GetMIDIPitchRepType() { return MIDIPitchesAsNames; }
inline int16_t GetMIDIPitchRepValue() { return PitchRepresentationValue; }
// Any other number counts as 0.
inline void SetMIDIPitchRepType(int16_t type) { MIDIPitchesAsNames = type == 1; }
inline void SetMIDIPitchRepValue(int16_t value) {
    PitchRepresentationValue = value == -12 || value == 12 ? value : 0;
}

// "C#4", or "61".
std::string MidiNoteNumToMidiNoteStr(int16_t key, bool as_name);
// Either form. The answer may lie outside the keyboard.
int16_t MidiNoteStrToMidiNoteNum(std::string_view text);
