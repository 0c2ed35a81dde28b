#include "engine/score/asks.h"

// Nothing draws hyphens or slurs yet.
void UpdateLyricHyphens(int16_t, int16_t) {}
bool DeleteSmartShapesOfEntry(int32_t, int16_t) { return false; }
void MoveNoteSmartShapes(int32_t, const MOVE_NOTE_DETAILS_TABLE&) {}
GuitarBend FindGuitarBendTo(int32_t) { return kNoBend; }
