#pragma once

#include "engine/files/conversion/steps.h"

// Chord symbols and fretted instruments.

void ConvertChords_3_6(Conversion& conversion);
void ConvertChords_TmxR6(Conversion& conversion);
void ConvertLearnedChords_TmxR7b8(Conversion& conversion);
void ConvertFretInst_TmxR8v2(Conversion& conversion);
