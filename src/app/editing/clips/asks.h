#pragma once

#include <cstdint>
#include <optional>

// Notes are about to come to a tablature staff: from which fret up they are to be played, or kFretOfStaff.
// Nothing when the user cancels.
std::optional<int16_t> AskLowestFretForPaste();
