#pragma once

#include "engine/store/tables/keys.h"

// Records of options whose fractions the second release wrote in other units, converted in place.

// The lift of stems, and the reach of a piano brace.
void Convert_ot_65(OTHERBLOCK& record);
// Widths of lines, and of a piano brace.
void Convert_ot_64(OTHERBLOCK& record);
