#include "engine/score/entry_details.h"
#include "engine/score/frame.h"
#include "engine/score/key.h"
#include "engine/score/measure_numbers.h"
#include "engine/score/percussion.h"
#include "engine/score/staff_slots.h"
#include "engine/score/staff_styles.h"

// What the score itself still lacks. Who writes a body deletes its line here.

// ---- Notes: ties aren't checked when a frame is saved, the tap-tempo staff isn't fitted, a respelled note
// shows its stored spelling.
bool LTGRAF::CheckEntryTies(int32_t, int32_t, int16_t, int16_t, ODU, CheckTiesParmVals) { return false; }
void LTGRAF::ApplyEnharmonicSpelling(const EKeySig&, bool) {}
void LTGRAF::ReverseEnharmonicSpelling(int16_t, int16_t) {}
void TGRAF::CoerceTapTempoTGRAF(int16_t, uint16_t) {}

// ---- Accidentals stay as they are stored.
void LTGRAF::harm_const(int16_t, int16_t, bool, const EKeySig*, bool) {}

// ---- Percussion maps are empty, and MIDI keys count as tonics.
bool GetPercussionLevel(int16_t, int16_t&) { return false; }
int16_t GetAMIDIKeyNumberFromHLev(int16_t) { return -1; }
int16_t EKeySig::ConvertMIDIKeyNumberToNoteTCD(int, int16_t* alteration) const { return *alteration = 0; }

// ---- Staff styles can't be read.
STAFFSTYLE_ASSIGN_LIST::STAFFSTYLE_ASSIGN_LIST(int16_t, MEASPOINT) {}
bool STAFFSTYLE::LoadStaffStyle(int16_t) { return false; }
void STAFFSTYLE::ApplyStyle(int16_t, STAFFSPEC&) const {}

// ---- The studio view's list doesn't follow the score's; regions of measure numbers don't move.
void KeepListsInStep(uint16_t, const INSTUSED&, const INSTUSED&) {}
void MoveRegionsForInsert(int16_t) {}
void MoveRegionsForDelete(int16_t) {}
