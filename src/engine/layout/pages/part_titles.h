#pragma once

#include "engine/records/page_format.h"
#include "engine/records/units.h"

// Parts may stand on narrower paper than the score. Breaks the lines of the first page's texts that are wider
// than such a page, and moves down what hangs below them. Answers where the first system begins, which stood
// below the texts in the score: both from the top margin.
OVPU FitTitlesToPart(const PAGEFORMAT& format, OVPU below_titles);
