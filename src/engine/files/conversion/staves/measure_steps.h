#pragma once

#include "engine/files/conversion/steps.h"

// Measures and what belongs to them: clefs, keys, numbers, repeats, rests.

void ConvertMEASNUMB_36(Conversion& conversion);
void ConvertMeasNumbIndivPos_37a3(Conversion& conversion);
void Convert380_ClefChart(Conversion& conversion);
void ConvertMSPEC_TmxR5d5(Conversion& conversion);
void ConvertRepeats_TmxR5(Conversion& conversion);
void ConvertClefs_TmxR6(Conversion& conversion);
void ConvertMultiMeasRest_TmxR6(Conversion& conversion);
void ConvertSimplifyKeyHoldOctave_TmxR7b16(Conversion& conversion);
void ConvertClefs_TmxR8a6(Conversion& conversion);
void CheckClefCorruption_TmxR8b5(Conversion& conversion);
void ConvertMeasureAttributes_TmxR9v13(Conversion& conversion);
void ConvertTextRepeats_TmxR10v3(Conversion& conversion);
void ConvertRepeats_R10a9(Conversion& conversion);
void ConvertRepeats_R10a10(Conversion& conversion);
void Convert_KEYSATTRIB_R11v11(Conversion& conversion);
void ConvertMEASNUMB_TmxR12b21(Conversion& conversion);
void ConvertTimeSigGlobals_TmxR12b46(Conversion& conversion);
void ConvertNonStandardKeySigs_TmxR12b46(Conversion& conversion);
void ConvertMMRefresh_TmxR12b65(Conversion& conversion);
