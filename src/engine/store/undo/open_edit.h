#pragma once

#include <cstdint>

class EditChanges;

// For what follows from other records, and is settled once when an edit ends (notices::edit_ends).

// What the open edit of the current document has done so far, in its order; null when none is open.
const EditChanges* ChangesOfOpenEdit();

// Tells the open edit that notes or syllables of a staff have changed in a measure: entries don't say where
// they stand.
void NoteChangedMusic(int16_t staff, int16_t measure);
