#include "engine/reports/asks.h"

// No tool selects cells yet.
void HighlightCell(const IMTRACKER&, bool) {}
