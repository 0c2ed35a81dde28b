#pragma once

#include <cstdint>
#include <span>

#include "engine/engraving/signs/signs.h"
#include "engine/records/measure_data.h"
#include "engine/records/units.h"

struct MEASUREPASS;
struct SSYSINFO;
struct ShownStaff;

// One barline with its left edge at x. Answers the width of its ink, 0 for none. Custom ones draw a shape.
// `thin` is the width of thin lines, 0 that of the document.
OFIX drawbarline(Barline kind, OVPU x, OFIX top, OFIX bottom, uint16_t shape, SignMode mode, OFIX thin = 0);
// One line of it; answers its right edge.
OFIX DrawBarLine(OFIX left, OFIX width, OFIX top, OFIX bottom, SignMode mode, bool dashed = false);

// The kind behind a measure, as the document's options have it. Of a repeat bar: the one beneath it.
Barline GetBarlineKind(int16_t measure, bool ends_system, uint16_t* shape = nullptr);

// What stands between two measures.
struct Bar {
    Barline kind = kNoBarline;  // on staves that show no repeat bar there
    uint16_t shape = 0;
    int16_t backward = 0, forward = 0;  // the measures whose repeat bars it is; 0 = none
    bool ofGroups = false;              // groups with a kind of their own show that one

    bool is_repeat() const { return backward || forward; }
};
// A forward repeat takes the barline's place unless a key or a metre stands between them.
Bar BarBehind(const SSYSINFO& system, int16_t measure, bool ends_system);
// What opens a system.
Bar BarAtStart(const SSYSINFO& system, int16_t measure, bool continued);
// Of its widest ink on any staff, rounded up.
OVPU GetBarWidth(const SSYSINFO& system, const Bar& bar);

// On the staves and through the gaps that groups close, its left edge at x. Files the reports of repeat bars.
void DrawMeasureBarlines(const SSYSINFO& system, std::span<const ShownStaff> staves, const Bar& bar, OVPU x);
// Unbroken from the first staff to the last one.
void DrawLeftBarline(const SSYSINFO& system, std::span<const ShownStaff> staves, const MEASUREPASS& pass);

// After staves came or went: the first measure leaves its left barline to the document's options.
void FirstMeasLeftBarline();
