#pragma once

#include <cstdint>
#include <functional>

#include "app/dialogs/handle.h"
#include "engine/score/time/time_signature.h"

// Makes a "drawn" item a choice among the usual metres, each on a piece of staff. A click or an arrow key
// chooses.
void ShowMetreTiles(EDLG dialog, int16_t item, StdTimeSigType chosen,
                    std::function<void(StdTimeSigType)> on_choice);
