#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

// One dialog asks for an instrument's name, channel and sound. OK is one undoable step.

// Answers the number of the new instrument; below 0 when there is none.
int16_t NewInstrumentDialog(WindowRef over = nullptr);
// False when nothing was changed.
bool EditInstrumentDialog(int16_t instrument, WindowRef over = nullptr);
