#pragma once

#include "engine/files/conversion/steps.h"

// Staves, their groups and lists, layers, staff styles.

void ModifyNEWGROUP(Conversion& conversion);
void ConvertFROZENSTAVE(Conversion& conversion);
void ConvertNEWGROUP(Conversion& conversion);
void Convert380_SSPEC(Conversion& conversion);
void ConvertLayers_TmxR4b5(Conversion& conversion);
void ConvertINSTUSED37toR4x(Conversion& conversion);
void ConvertAltNotation_TmxR5(Conversion& conversion);
void FixMirrors_TmxR5(Conversion& conversion);
void ConvertTabStaves_TmxR5(Conversion& conversion);
void ConvertLayerAttributes_TmxR7a6(Conversion& conversion);
void ConvertAlternateNotation_TmxR7a6(Conversion& conversion);
void ConvertSSPECStaffHeight_TmxR7b3(Conversion& conversion);
void ConvertLayerAttributes_TmxR7b15(Conversion& conversion);
void ConvertStaffSpec_TmxR8v2(Conversion& conversion);
void ConvertTabNoteheads_TmxR8v2(Conversion& conversion);
void ConvertGFHOLD_TmxR9v14(Conversion& conversion);
void Convert_STAFFSPEC_R11v11(Conversion& conversion);
void ConvertAddSeqINSTUSED_R11a6(Conversion& conversion);
void ConvertSeqInstUsed_R11b13(Conversion& conversion);
void ConvertSeparatesForTmxR12(Conversion& conversion);
void ConvertStaffSpecAndStyle_TmxR13v3(Conversion& conversion);
