#include "engine/score/articulations.h"
#include "engine/score/expression_assignments.h"
#include "engine/score/measure_rests.h"
#include "engine/score/note_details.h"

// What drawing asks of the score that isn't built yet. Who writes a body deletes its lines here.

// ---- Nothing hangs on entries, and all have the same size.
bool ArticAssign::LoadArticAssign(int32_t, int16_t, int16_t*) { return false; }
bool NoteExprAssign::LoadExprAssign(int32_t, int16_t, int16_t*) { return false; }
int16_t LoadEntrySize(int32_t) { return 100; }

// ---- Every measure is drawn on its own.
bool MULTIMEASREST::Load(int16_t) { return false; }
