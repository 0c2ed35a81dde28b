#include "engine/score/expression_assignments.h"
#include "engine/score/measure_rests.h"

// What drawing asks of the score that isn't built yet. Who writes a body deletes its lines here.

// ---- No expressions hang on entries.
bool NoteExprAssign::LoadExprAssign(int32_t, int16_t, int16_t*) { return false; }

// ---- Every measure is drawn on its own.
bool MULTIMEASREST::Load(int16_t) { return false; }
