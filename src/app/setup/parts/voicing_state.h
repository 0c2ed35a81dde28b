#pragma once

#include <cstdint>

// After a change of the current part's voicing (engine/score/pages/part_voicing.h): tools that it bars give
// way, and palettes show which. GetPartVoicingIsActive stands in app/shell/tool_asks.h.
void SetPartVoicingIsActive();

// Which voices the current part shows of a staff. Whether it was changed, as one step.
bool DoPartVoicingDialog(int16_t staff);
