#pragma once

#include "engine/records/units.h"

class STGRAF;
struct TENTRY;

// It has noteheads that stand at their pitches, and one of these bits of its visibility.
bool ShowsPitches(const TENTRY& entry, uint16_t shown);

// Moves entries aside whose heads would cover those of another layer or voice that starts with them. Heads
// and dots that say the same stand on one another.
void PartMeetingVoices(STGRAF& staff);

// The right edge of what starts together with an entry beside its notes: its dots stand behind that.
OVPU RightOfMeetingVoices(const STGRAF& staff, const TENTRY& entry);
