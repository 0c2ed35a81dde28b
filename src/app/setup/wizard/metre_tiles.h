#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "app/dialogs/handle.h"
#include "engine/score/time/time_signature.h"

// Makes a "drawn" item a choice among the usual metres, each on a piece of staff. A click or an arrow key
// chooses; until then none may be marked.
void ShowMetreTiles(EDLG dialog, int16_t item, std::optional<StdTimeSigType> chosen,
                    std::function<void(StdTimeSigType)> on_choice);
// The one that looks like this, if there is one.
std::optional<StdTimeSigType> TileOfMetre(const TIMESIG& shown);
