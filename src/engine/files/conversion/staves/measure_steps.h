#pragma once

#include "engine/files/conversion/steps.h"

// Measures and what belongs to them: clefs, keys, numbers, repeats, rests.

inline constexpr ConversionAct ConvertMEASNUMB_36 = kNotWritten;
inline constexpr ConversionAct ConvertMeasNumbIndivPos_37a3 = kNotWritten;
inline constexpr ConversionAct Convert380_ClefChart = kNotWritten;
inline constexpr ConversionAct ConvertMSPEC_TmxR5d5 = kNotWritten;
inline constexpr ConversionAct ConvertRepeats_TmxR5 = kNotWritten;
inline constexpr ConversionAct ConvertClefs_TmxR6 = kNotWritten;
inline constexpr ConversionAct ConvertMultiMeasRest_TmxR6 = kNotWritten;
inline constexpr ConversionAct ConvertSimplifyKeyHoldOctave_TmxR7b16 = kNotWritten;
inline constexpr ConversionAct ConvertClefs_TmxR8a6 = kNotWritten;
inline constexpr ConversionAct CheckClefCorruption_TmxR8b5 = kNotWritten;
inline constexpr ConversionAct ConvertMeasureAttributes_TmxR9v13 = kNotWritten;
inline constexpr ConversionAct ConvertTextRepeats_TmxR10v3 = kNotWritten;
inline constexpr ConversionAct ConvertRepeats_R10a9 = kNotWritten;
inline constexpr ConversionAct ConvertRepeats_R10a10 = kNotWritten;
inline constexpr ConversionAct Convert_KEYSATTRIB_R11v11 = kNotWritten;
inline constexpr ConversionAct ConvertMEASNUMB_TmxR12b21 = kNotWritten;
inline constexpr ConversionAct ConvertTimeSigGlobals_TmxR12b46 = kNotWritten;
inline constexpr ConversionAct ConvertNonStandardKeySigs_TmxR12b46 = kNotWritten;
inline constexpr ConversionAct ConvertMMRefresh_TmxR12b65 = kNotWritten;
