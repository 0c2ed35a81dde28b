#pragma once

#include <cstdint>
#include <optional>

#include "app/dialogs/handle.h"

// What the dialogs for staves need from rooms above them; they define it.

// Waits in the dialog of this id for a note, and answers its channel, from 0. Nothing when it is cancelled.
std::optional<int16_t> ListenForNoteChannel(WindowRef parent, int16_t dialog);
