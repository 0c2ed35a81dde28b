#include "platform/asks.h"

// There are no documents yet, so no edit can be open.
void RollBackOpenEdits() {}
