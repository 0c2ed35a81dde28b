#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"
#include "engine/records/units.h"

// The popup of the note values in which a tempo is counted. Its entries count from 1.

void FillDurationMenu(EDLG dialog, int16_t popup);
// The longest one that isn't longer, or the shortest.
int32_t DurationMenu_ODUsToPosition(ODU beat);
// A quarter for an entry that there isn't.
ODU DurationMenu_PositionToODUs(int32_t entry);
