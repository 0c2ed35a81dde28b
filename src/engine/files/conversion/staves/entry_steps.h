#pragma once

#include "engine/files/conversion/steps.h"

// Entries and what is told of them: beams, alterations, tuplets.

void ConvertBeamAlterations_TmxR4x(Conversion& conversion);
void ConvertFLOATS_TmxR4x(Conversion& conversion);
void ConvertNoteAlterations_TmxR6(Conversion& conversion);
void ConvertEntries_TmxR7a8(Conversion& conversion);
void ConvertBeamWidths_TmxR7a8(Conversion& conversion);
void ConvertTuplets_R10a10(Conversion& conversion);
void ConvertArticAssign_TmxR12a32(Conversion& conversion);
void ConvertCrossStaffAugDotOffsets_TmxR12b40(Conversion& conversion);
void ConvertTENTRY_TmxR12a_b27(Conversion& conversion);
