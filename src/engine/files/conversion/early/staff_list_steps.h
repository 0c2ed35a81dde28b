#pragma once

#include "engine/files/conversion/steps.h"

// Lists of staves, groups and brackets, and what a staff was before release 4.

void ConvertINSTUSED(Conversion& conversion);
void FixIULists_350d6(Conversion& conversion);
void ConvertIspecAndInstatts(Conversion& conversion);
void ConvertStaffLists(Conversion& conversion);
void ConvertGroupSpec(Conversion& conversion);
