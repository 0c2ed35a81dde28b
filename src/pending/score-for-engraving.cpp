#include "engine/score/asks.h"
#include "engine/store/option_variables.h"

// Nothing draws hyphens or slurs yet.
void UpdateLyricHyphens(int16_t, int16_t) {}
bool DeleteSmartShapesOfEntry(int32_t, int16_t) { return false; }
void MoveNoteSmartShapes(int32_t, const MOVE_NOTE_DETAILS_TABLE&) {}
GuitarBend FindGuitarBendTo(int32_t) { return kNoBend; }

// Notes can't be drawn on another staff yet: they stay on their own.
OVPU crosshadj(int32_t, ODU, const ENOTE&, OVPU height, int16_t, int16_t, uint16_t, int16_t, int16_t clef,
               OVPU top, int32_t& location) {
    location = 0;
    return top + height + kStaffSpace / 2 * ClefChart[size_t(clef)].middleC;
}
