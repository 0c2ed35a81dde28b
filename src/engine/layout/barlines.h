#pragma once

#include <cstdint>

#include "engine/engraving/signs.h"
#include "engine/records/measure_data.h"
#include "engine/records/units.h"

struct SSYSINFO;

// One barline with its left edge at x. Answers the width of its ink, 0 for none. Custom ones draw a shape.
OFIX drawbarline(Barline kind, OVPU x, OFIX top, OFIX bottom, uint16_t shape, SignMode mode);

// What stands behind a measure, as the document's options have it.
Barline GetBarlineKind(int16_t measure, bool ends_system, uint16_t* shape = nullptr);

// What opens a system: the kind on the left of its first measure, by the number of staves.
Barline GetLeftBarlineKind(const SSYSINFO& system, int16_t measure);

// Through all staves of the system and the gaps that groups close; the left one is unbroken.
void DrawMeasureBarlines(const SSYSINFO& system, int16_t measure, bool left, OVPU x);
