#pragma once

#include <optional>

#include "engine/records/rectangles.h"
#include "engine/records/tie_options.h"
#include "engine/records/tie_report.h"

struct STAFFSPEC_BASE;
struct TIESPEC;

// The curve between the two ends of a tie, from left to right. Its control points count from the height of
// its start; drawing shears them when the ends differ in height.
struct TieCurve {
    TIEREPORT points;
    TIE_CTLPT_INFO controls[2];  // both insets are filled in; heights count away from the notes
};

// `arrives`: the piece that ends a tie at a system's start.
TieCurve CreateTieCP(EPOINT start, EPOINT end, bool over, const TIESPEC& alteration, bool arrives);

// Bends it more or less, so that its peak keeps off the staff lines.
void DoSpecialTiePositioning(TIEREPORT& curve, OVPU top_line, const STAFFSPEC_BASE& staff);

// Leaves the gap open if the tie runs through it. Answers what it covers on the page.
EBOUNDRECT DrawTie(const TIEREPORT& curve, const std::optional<ERECT>& gap);
