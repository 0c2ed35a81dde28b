#pragma once

#include <cstdint>

#include "engine/engraving/signs.h"
#include "engine/records/units.h"

struct SSYSINFO;

// The lead of a measure is what stands before its own width: the ink of the barline, clef, key, metre,
// forward repeat. It has the same width on all staves and is never stretched. A system's tail is what follows
// its last barline.

enum LeadPart : uint8_t { kLeadClefs, kLeadKeys, kLeadMetres };

// One part of the lead on all staves, from x on; answers where the widest ends. `changed` tells whether some
// staff shows another one than in the measure before.
OVPU DoLeadPart(SSYSINFO& system, LeadPart part, int16_t measure, bool begins_system, OVPU x, SignMode mode,
                bool* changed = nullptr);

OVPU GetLeadWidth(SSYSINFO& system, int16_t measure, bool begins_system);
// Its signs, without the barline that stands at x.
void DrawLead(SSYSINFO& system, int16_t measure, bool begins_system, OVPU x);
OVPU GetTailWidth(SSYSINFO& system, int16_t next_measure);
