#pragma once

#include <cstdint>
#include <optional>

// What commands do to the selected entry, each as one step.

// False for a command that isn't one of these, and without a selection.
bool ModifySelectedEntries(uint32_t command);
// By so many lines and spaces upwards, or strings.
void MoveSelectedNotes(int steps);

// The pitch of the caret, or the one nearest to it with this letter (0 is C), joins the entry's notes.
void AddNoteToPreviousEntry(std::optional<int> letter = {});
// It takes the place of the entry's notes.
void RepitchSelectedEntry(int letter);

// Respelling again and again goes through all spellings of a chord, digits in quick succession make one fret,
// and what was changed to a rest can be changed back. Any other command, and a click (0), ends that.
void EndRepeatsOtherThan(uint32_t command);
