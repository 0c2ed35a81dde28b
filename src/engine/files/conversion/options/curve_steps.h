#pragma once

#include "engine/files/conversion/steps.h"

// Slurs, ties and what smart shapes connect to.

inline constexpr ConversionAct Convert380_TIEALTERS_TO_TIESPEC = kNotWritten;
inline constexpr ConversionAct Convert380_Ties = kNotWritten;
inline constexpr ConversionAct ConvertSlurThickness_TmxR7a3 = kNotWritten;
inline constexpr ConversionAct ConvertSlurGlobals_TmxR7a7 = kNotWritten;
inline constexpr ConversionAct CheckSlurs_TmxR7b3 = kNotWritten;
inline constexpr ConversionAct AddNewSlurVars_TmxR7b16 = kNotWritten;
inline constexpr ConversionAct AddNewSlurVars_TmxR8v2 = kNotWritten;
inline constexpr ConversionAct ConvertSlurConnectStyles_TmxR8b2 = kNotWritten;
inline constexpr ConversionAct ConvertBendCurveConnectStyles_TmxR9b6 = kNotWritten;
inline constexpr ConversionAct ConvertWordExtConnectStyle_TmxR9b22 = kNotWritten;
