#include "engine/reports/asks.h"

// Views of the music and their tools aren't built yet: nothing can be marked on them.
DUNIT GetSelectionHandleWidth() { return 8; }
DUNIT GetSelectionHandleHeight() { return 8; }
void ShowHighlight(const EBOUNDRECT&, uint32_t, HILITE_TYPE) {}
void HighlightCell(const IMTRACKER&, bool) {}
