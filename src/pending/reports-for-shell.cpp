#include "engine/reports/asks.h"

// Tools have no handles yet, and select no cells.
DUNIT GetSelectionHandleWidth() { return 8; }
DUNIT GetSelectionHandleHeight() { return 8; }
void HighlightCell(const IMTRACKER&, bool) {}
