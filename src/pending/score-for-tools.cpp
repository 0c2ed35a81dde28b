#include "engine/score/asks.h"

// Note entry has no caret yet, and no view asks for what is hidden.
void SetSimpleEntryCaret(ODU) {}
bool GetShowHiddenEntries() { return false; }

// Nobody is asked about staff styles yet.
bool MayStyleTakeWholeMeasures() { return true; }
