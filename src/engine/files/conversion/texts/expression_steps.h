#pragma once

#include "engine/files/conversion/steps.h"

// Expressions, their places, and lyrics.

void ConvertMeasExprAssign_36(Conversion& conversion);
void ConvertTextExpressionComments_TmxR7a3(Conversion& conversion);
void CheckDynamicCorruption_TmxR7b4(Conversion& conversion);
void ConvertTextExpressions_TmxR9v10(Conversion& conversion);
void ConvertTextExpressionAlignment_TmxR9a2(Conversion& conversion);
void ConvertLyricOptions_TmxR9a2(Conversion& conversion);
void ConvertShapeExpressions_TmxR9a3(Conversion& conversion);
void AddExpressionBaselines_TmxR9a3(Conversion& conversion);
void ConvertLyricOptions_TmxR9b6(Conversion& conversion);
void ConvertNoteExprAssignments_TmxR9b11(Conversion& conversion);
void ConvertExpressionAlignment_TmxR9b22(Conversion& conversion);
void ConvertBaselines_TmxR12b15(Conversion& conversion);
void ConvertMeasExpressions_TmxR13a13(Conversion& conversion);
