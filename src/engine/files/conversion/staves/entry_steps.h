#pragma once

#include "engine/files/conversion/steps.h"

// Entries and what is told of them: beams, alterations, tuplets.

inline constexpr ConversionAct ConvertBeamAlterations_TmxR4x = kNotWritten;
inline constexpr ConversionAct ConvertFLOATS_TmxR4x = kNotWritten;
inline constexpr ConversionAct ConvertNoteAlterations_TmxR6 = kNotWritten;
inline constexpr ConversionAct ConvertEntries_TmxR7a8 = kNotWritten;
inline constexpr ConversionAct ConvertBeamWidths_TmxR7a8 = kNotWritten;
inline constexpr ConversionAct ConvertTuplets_R10a10 = kNotWritten;
inline constexpr ConversionAct ConvertArticAssign_TmxR12a32 = kNotWritten;
inline constexpr ConversionAct ConvertCrossStaffAugDotOffsets_TmxR12b40 = kNotWritten;
inline constexpr ConversionAct ConvertTENTRY_TmxR12a_b27 = kNotWritten;
