#pragma once

#include "engine/files/conversion/steps.h"

// Shapes, and what is made of them: expressions, articulations, enclosures.

void ConvertSHAPEDEF_Tmx30a1(Conversion& conversion);
void ConvertShapeReferences_Tmx30a1(Conversion& conversion);
void ConvertShapeExprDefs_Tmx30a1(Conversion& conversion);
void ConvertArticDefs_Tmx30a1(Conversion& conversion);
void ConvertTextExprDef_Tmx30a1(Conversion& conversion);
void ConvertNoteExprAssigns_Tmx30a1(Conversion& conversion);
void ConvertMeasExprAssign_Step1(Conversion& conversion);
void ConvertArticDefBanks_TmxR33(Conversion& conversion);
void StripOldSmartObjects(Conversion& conversion);
void ConvertMeasExprAssign_Step2(Conversion& conversion);
