#pragma once

#include "engine/files/conversion/steps.h"

// Smart shapes: slurs, hairpins, lines.

void fullwash_dysmarts_Tmx30a1(Conversion& conversion);
void ConvertSmartShapes_32b7(Conversion& conversion);
void ConvertSmartShapes_TmxR5(Conversion& conversion);
void ConvertSmartShapes_TmxR9b6(Conversion& conversion);
void ConvertSmartShapeLyricTags_R11b1(Conversion& conversion);
void ConvertSmartShapeLyricTags_R11b22(Conversion& conversion);
