#include "engine/score/chords.h"
#include "engine/score/entry_details.h"
#include "engine/score/frame.h"
#include "engine/score/note_details.h"

// What the score itself still lacks. Who writes a body deletes its line here.

// ---- Chord symbols can't be read.
ChordAssign::ChordAssign() = default;
bool ChordAssign::LoadChordAssign(int32_t, int16_t, int16_t*) { return false; }
void ChordAssign::SaveChordAssign(int32_t, int16_t) const {}

// ---- Details don't follow notes that get other ids.
void MOVE_NOTE_DETAILS_TABLE::Set(int16_t, int16_t, int16_t) {}
void MOVE_NOTE_DETAILS_TABLE::MoveNoteDetails(int32_t) const {}
