#include "engine/score/chords.h"
#include "engine/score/entry_details.h"
#include "engine/score/frame.h"
#include "engine/score/fretted_instruments.h"
#include "engine/score/note_details.h"
#include "engine/score/staff.h"
#include "engine/score/staff_slots.h"
#include "engine/score/staff_styles.h"

// What the score itself still lacks. Who writes a body deletes its line here.

// ---- Chord symbols can't be read.
ChordAssign::ChordAssign() = default;
bool ChordAssign::LoadChordAssign(int32_t, int16_t, int16_t*) { return false; }
void ChordAssign::SaveChordAssign(int32_t, int16_t) const {}

// ---- All staves use the document's noteheads.
ORVENAFONT STAFFSPEC::GetNoteheadFont() const { return {}; }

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

// ---- Staff styles can't be read.
STAFFSTYLE_ASSIGN_LIST::STAFFSTYLE_ASSIGN_LIST(int16_t, MEASPOINT) {}
bool STAFFSTYLE::LoadStaffStyle(int16_t) { return false; }
void STAFFSTYLE::ApplyStyle(int16_t, STAFFSPEC&) const {}

// ---- The studio view's list doesn't follow the score's.
void KeepListsInStep(uint16_t, const INSTUSED&, const INSTUSED&) {}

// ---- Of a staff list only the height of its last staff is known.
int16_t IULIST::Load(uint16_t list) {
    SetSize(0);
    INSTUSED slot;
    while (slot.Load(list, int16_t(count()))) AddItem(slot);
    list_ = list;
    return int16_t(count());
}
OVPU IULIST::GetBottomStaffSepar(bool) const { return count() ? (*this)[count() - 1].separation : OVPU(0); }
