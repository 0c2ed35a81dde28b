#include "app/shell/tool_asks.h"

// Parts can't be told to show single voices yet.
bool GetPartVoicingIsActive() { return false; }
