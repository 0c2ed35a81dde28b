#pragma once

#include <cstdint>

#include "engine/records/beam_info.h"

class EKeySig;
class LTGRAF;
struct EntryPass;

// The last entry of the beam group that begins here, which can be the first one alone.
int16_t group_entries(const LTGRAF& frame, int16_t first, bool* grace_group = nullptr);

// Direction, height and slope of a group's beams.
BEAMINFO calcbeam(const LTGRAF& frame, int16_t first, int16_t last, bool grace_group);
// The height of the beam on one side at x.
OFIX beam_height(const BeamLine& line, OFIX x);

// Draws the beams of one side over or under the entries' stems.
void bmdraw(LTGRAF& frame, int16_t first, int16_t last, const BEAMINFO& beam, bool grace_group,
            const EntryPass& pass);
