#include "engine/score/articulations.h"
#include "engine/score/expression_assignments.h"
#include "engine/score/note_details.h"
#include "engine/score/staff.h"

// What drawing asks of the score that isn't built yet. Who writes a body deletes its lines here.

// ---- Nothing hangs on entries, and all have the same size.
bool ArticAssign::LoadArticAssign(int32_t, int16_t, int16_t*) { return false; }
bool NoteExprAssign::LoadExprAssign(int32_t, int16_t, int16_t*) { return false; }
int16_t LoadEntrySize(int32_t) { return 100; }

// ---- Staves stay the same within a measure.
bool STAFFRANGELIST::LoadStaffRangeList(int16_t staff, int16_t measure) {
    SetSize(1);
    (*this)[0].range = {measure, 0, measure, kMeasureEnd};
    return (*this)[0].definition.LoadStaffSpec(staff, measure, 0);
}
const STAFFSPEC& STAFFRANGELIST::GetStaffSpec(ODU) const { return (*this)[0].definition; }
