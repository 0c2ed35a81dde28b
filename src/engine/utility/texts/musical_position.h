#pragma once

#include <cstdint>
#include <string>

#include "engine/records/units.h"

// Reads a position as people type it: the measure, and after bars the beat, which counts from 1, and what
// follows that beat: 5|2|100. The offset is from the start of the measure. What isn't there leaves the
// measure, and a beat below 1 the offset, as they are.
void StringToMeasureAndOdu(const char* text, int16_t& measure, ODU& offset);

// Positions show their measure only, two characters wide.
std::string MeasureAndOduToString(int16_t measure);
