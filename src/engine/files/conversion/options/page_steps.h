#pragma once

#include "engine/files/conversion/steps.h"

// Pages, systems and the settings of parts.

void ConvertPageSpec(Conversion& conversion);
void ConvertPageFormatForScore_TmxR6(Conversion& conversion);
void ConvertPageFormatForParts_TmxR6(Conversion& conversion);
void TellAboutPageFormat_TmxR6(Conversion& conversion);
void ConvertPageLayout_TmxR6(Conversion& conversion);
void ConvertLayoutOptions_TmxR10v4(Conversion& conversion);
void ConvertPageSpec_TmxR12a38(Conversion& conversion);
void ConvertPageOssiaAssign_TmxR12b11(Conversion& conversion);
void ConvertGlobals_TmxR12b24(Conversion& conversion);
void ConvertScorePartDefinition_TmxR12b46(Conversion& conversion);
