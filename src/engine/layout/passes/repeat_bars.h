#pragma once

#include <cstdint>

#include "engine/engraving/signs/signs.h"
#include "engine/records/units.h"

struct Bar;
struct SSYSINFO;
struct STAFFSPEC;

// Whether some staff of the system shows repeat bars in the measure.
bool ShowsRepeatBars(const SSYSINFO& system, int16_t measure);

// The lines of a forward or backward repeat bar, or of both in one, from x to the right. Answers their width.
OFIX DrawRepeatBar(const Bar& bar, OVPU x, OFIX top, OFIX bottom, SignMode mode);

// Both dots, beside the edge of the bar at x.
void DrawRepeatDots(const STAFFSPEC& definition, bool forward, OVPU x, OVPU reference);
OVPU GetRepeatDotVertPos(const STAFFSPEC& definition, bool upper, OVPU top_line);
// How far they reach from their bar.
OVPU GetRepeatDotsWidth(bool forward);
// The room that those of a backward repeat take at the end of a measure; 0 without any.
OVPU GetRoomOfBackwardDots(int16_t measure, const STAFFSPEC& definition);
