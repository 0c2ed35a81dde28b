#pragma once

struct TMXREGION;

// Stored settings: whether the warning below is shown, and the one about styles that set key or metre.
extern bool ShowFullMeasureMessage, ShowFullMeasureStyleMessage;

// Whether a command that works on whole measures may go ahead. For parts of measures the person is asked.
bool MustBeFullMeasures(const TMXREGION& region);
