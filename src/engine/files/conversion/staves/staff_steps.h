#pragma once

#include "engine/files/conversion/steps.h"

// Staves, their groups and lists, layers, staff styles.

inline constexpr ConversionAct ModifyNEWGROUP = kNotWritten;
inline constexpr ConversionAct ConvertFROZENSTAVE = kNotWritten;
inline constexpr ConversionAct ConvertNEWGROUP = kNotWritten;
inline constexpr ConversionAct Convert380_SSPEC = kNotWritten;
inline constexpr ConversionAct ConvertLayers_TmxR4b5 = kNotWritten;
inline constexpr ConversionAct ConvertINSTUSED37toR4x = kNotWritten;
inline constexpr ConversionAct ConvertAltNotation_TmxR5 = kNotWritten;
inline constexpr ConversionAct FixMirrors_TmxR5 = kNotWritten;
inline constexpr ConversionAct ConvertTabStaves_TmxR5 = kNotWritten;
inline constexpr ConversionAct ConvertLayerAttributes_TmxR7a6 = kNotWritten;
inline constexpr ConversionAct ConvertAlternateNotation_TmxR7a6 = kNotWritten;
inline constexpr ConversionAct ConvertSSPECStaffHeight_TmxR7b3 = kNotWritten;
inline constexpr ConversionAct ConvertLayerAttributes_TmxR7b15 = kNotWritten;
inline constexpr ConversionAct ConvertStaffSpec_TmxR8v2 = kNotWritten;
inline constexpr ConversionAct ConvertGFHOLD_TmxR9v14 = kNotWritten;
inline constexpr ConversionAct Convert_STAFFSPEC_R11v11 = kNotWritten;
inline constexpr ConversionAct ConvertAddSeqINSTUSED_R11a6 = kNotWritten;
inline constexpr ConversionAct ConvertSeqInstUsed_R11b13 = kNotWritten;
inline constexpr ConversionAct ConvertSeparatesForTmxR12 = kNotWritten;
inline constexpr ConversionAct ConvertStaffSpecAndStyle_TmxR13v3 = kNotWritten;
