#include "engine/engraving/entry_details.h"

// Expressions don't show yet.
void DrawNoteExpr(const NoteExprAssign&, int16_t, const ItemAnchor&, DrawnItems) {}
