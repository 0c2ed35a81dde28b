#pragma once

#include <cstdint>

#include "engine/records/units.h"

// ---- engine/engraving

// Writes the hyphens and word extensions of a staff's lyrics anew, from this measure on.
void UpdateLyricHyphens(int16_t staff, int16_t measure);
// Deletes the slurs and other lines that hang on an entry, or on the note with an id, from their other ends
// too. Whether there were any.
bool DeleteSmartShapesOfEntry(int32_t entry, int16_t note);

// ---- app/tools

// Moves the caret of note entry in the measure of the selected entry.
void SetSimpleEntryCaret(ODU position);
// Whether what is hidden is to be seen, in grey.
bool GetShowHiddenEntries();
