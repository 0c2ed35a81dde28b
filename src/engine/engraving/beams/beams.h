#pragma once

#include <cstdint>

#include "engine/records/beam_info.h"

class LTGRAF;
class STGRAF;
struct EntryPass;

// The last entry of the beam group that begins here, which can be the first one alone.
int16_t group_entries(const LTGRAF& frame, int16_t first, bool* grace_group = nullptr);

// Direction, heights and slopes of a group's beams, above and below its notes.
BEAMINFO calcbeam(const LTGRAF& frame, int16_t first, int16_t last, bool grace_group);
// The upper edge of a beam at x, and how thick it is.
OFIX beam_height(const BeamLine& line, OFIX x);
OFIX beam_thickness(const BeamLine& line);

// Draws the beams of the group's side, from one entry to another.
void bmdraw(STGRAF& staff, int16_t first, int16_t last, const BEAMINFO& beam, bool grace_group,
            const EntryPass& pass);
