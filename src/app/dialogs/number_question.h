#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

// Asks for a whole number; 0 when cancelled.
int32_t AskForLongDialog(WindowRef parent = nullptr);
