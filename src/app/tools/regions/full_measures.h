#pragma once

struct TMXREGION;

// A stored setting: whether the warning below is shown.
extern bool ShowFullMeasureMessage;

// Whether a command that works on whole measures may go ahead. For parts of measures the person is asked.
bool MustBeFullMeasures(const TMXREGION& region);
