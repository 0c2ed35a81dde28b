#include "engine/records/tags.h"
#include "engine/score/chords.h"
#include "engine/score/entry_details.h"
#include "engine/score/frame.h"
#include "engine/score/fretted_instruments.h"
#include "engine/score/note_details.h"
#include "engine/score/staff_groups.h"
#include "engine/store/details.h"

// What the score itself still lacks. Who writes a body deletes its line here.

// ---- Chord symbols can't be read.
ChordAssign::ChordAssign() = default;
bool ChordAssign::LoadChordAssign(int32_t, int16_t, int16_t*) { return false; }
void ChordAssign::SaveChordAssign(int32_t, int16_t) const {}

// ---- No fretted instrument can be read, and no string is kept.
void KCFretInst::Init() {}
bool KCFretInst::LoadFretInst(uint16_t) { return false; }
int16_t KCFretInst::GetStringPitch(int16_t) const { return 60; }
int16_t KCFretInst::FretToPitchOffset(int16_t fret) const { return fret; }
void KCFretInst::PlaceEntry(TENTRY&, const EKeySig&, int16_t, bool, int16_t) const {}
void TABALTER::SaveTabAlter(int32_t) const {}

// ---- Details don't follow notes that get other ids.
void MOVE_NOTE_DETAILS_TABLE::Set(int16_t, int16_t, int16_t) {}
void MOVE_NOTE_DETAILS_TABLE::MoveNoteDetails(int32_t) const {}

// ---- Names of staff groups can't be deleted.
void NEWGROUP::DeleteGroup(uint16_t list, int16_t group) {
    DeleteDetailsMultiple(kStaffGroupTag, list, uint16_t(group));
}
