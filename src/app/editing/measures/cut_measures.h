#pragma once

#include "engine/records/units.h"

// When barlines move, the last measure before a repeat, a section or another key is cut short: those begin
// with the same notes as before. It goes on to show the metre that it had.
void CutShort(int16_t measure, ODU length);
// Of a measure that is cut short, a whole one beside it in the same metre; 0 for all others. It isn't enough
// that it shows a longer metre than it has: documents from elsewhere show 2/4 as 6/8 throughout. A staff of 0
// stands for the measure.
int16_t WholeMeasureBeside(int16_t staff, int16_t measure);
