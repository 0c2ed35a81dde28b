#include "app/setup/asks.h"

// There is no host for plug-ins yet.
void InvokeExpressivePlayback(int32_t) {}
