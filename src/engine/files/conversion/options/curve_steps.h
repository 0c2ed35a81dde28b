#pragma once

#include "engine/files/conversion/steps.h"

// Slurs, ties and what smart shapes connect to.

void Convert380_TIEALTERS_TO_TIESPEC(Conversion& conversion);
void Convert380_Ties(Conversion& conversion);
void ConvertSlurThickness_TmxR7a3(Conversion& conversion);
void ConvertSlurGlobals_TmxR7a7(Conversion& conversion);
void CheckSlurs_TmxR7b3(Conversion& conversion);
void AddNewSlurVars_TmxR7b16(Conversion& conversion);
void AddNewSlurVars_TmxR8v2(Conversion& conversion);
void ConvertSlurConnectStyles_TmxR8b2(Conversion& conversion);
void ConvertBendCurveConnectStyles_TmxR9b6(Conversion& conversion);
void ConvertWordExtConnectStyle_TmxR9b22(Conversion& conversion);
