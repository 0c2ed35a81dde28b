#include "engine/engraving/entry_details.h"

// Lyrics, articulations, expressions and chords don't show yet.
void DrawLyrics(const LTGRAF&, int16_t, const EntryPass&, DrawnItems) {}
bool DrawArticulation(const ArticAssign&, int16_t, const ItemAnchor&, DrawnItems, uint32_t) { return false; }
void DrawNoteExpr(const NoteExprAssign&, int16_t, const ItemAnchor&) {}
void chorder(const ChordAssign&, int32_t, int16_t, const EKeySig&, OVPU, OVPU) {}
