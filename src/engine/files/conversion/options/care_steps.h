#pragma once

#include "engine/files/conversion/steps.h"

// What the care of today's documents does for old ones too.

void CheckTextReferences_TmxR9(Conversion& conversion);
void StripUnusedFonts_TmxR32(Conversion& conversion);
void AddSmartShapeLineStyles_TmxR5(Conversion& conversion);
void AddBendCurveLineStyle_TmxR8(Conversion& conversion);
void GiveFontsSizes_TmxR6(Conversion& conversion);
void NoteTextEncoding_TmxR7(Conversion& conversion);
