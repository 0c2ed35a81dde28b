#pragma once

#include "engine/files/conversion/steps.h"

// Pages, systems and the settings of parts.

inline constexpr ConversionAct ConvertPageSpec = kNotWritten;
inline constexpr ConversionAct ConvertPageFormatForScore_TmxR6 = kNotWritten;
inline constexpr ConversionAct ConvertPageFormatForParts_TmxR6 = kNotWritten;
inline constexpr ConversionAct TellAboutPageFormat_TmxR6 = kNotWritten;
inline constexpr ConversionAct ConvertPageLayout_TmxR6 = kNotWritten;
inline constexpr ConversionAct ConvertLayoutOptions_TmxR10v4 = kNotWritten;
inline constexpr ConversionAct ConvertPageSpec_TmxR12a38 = kNotWritten;
inline constexpr ConversionAct ConvertPageOssiaAssign_TmxR12b11 = kNotWritten;
inline constexpr ConversionAct ConvertGlobals_TmxR12b24 = kNotWritten;
inline constexpr ConversionAct ConvertScorePartDefinition_TmxR12b46 = kNotWritten;
