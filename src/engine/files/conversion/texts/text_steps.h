#pragma once

#include "engine/files/conversion/steps.h"

// Text blocks, titles, names of staves and groups, and the characters that texts are made of.

void ConvertTextBlocks(Conversion& conversion);
void ConvertTitlesToTextBlocks(Conversion& conversion);
void ConvertStaffNames(Conversion& conversion);
void ConvertTextBlocksAgain(Conversion& conversion);
void ConvertTextBlockDefaultFonts(Conversion& conversion);
void ConvertNAMESPEC(Conversion& conversion);
void ConvertDuplicateTextBlocks(Conversion& conversion);
void ConvertTextDefaultFonts(Conversion& conversion);
void ConvertMeasText_TmxR6(Conversion& conversion);
void ConvertMarbethEncoding_TmxR7b3(Conversion& conversion);
void ConvertNEWTEXTBLOCK_TmxR9v10(Conversion& conversion);
void ConvertTextBlocks_R11v14(Conversion& conversion);
void ConvertNEWTEXTBLOCK_R11a6(Conversion& conversion);
void ConvertHeaderText_TmxR13v17(Conversion& conversion);
void ConvertMacCharSet_TmxR7b16(Conversion& conversion);
