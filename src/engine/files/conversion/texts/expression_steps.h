#pragma once

#include "engine/files/conversion/steps.h"

// Expressions, their places, and lyrics.

inline constexpr ConversionAct ConvertMeasExprAssign_36 = kNotWritten;
inline constexpr ConversionAct ConvertTextExpressionComments_TmxR7a3 = kNotWritten;
inline constexpr ConversionAct CheckDynamicCorruption_TmxR7b4 = kNotWritten;
inline constexpr ConversionAct ConvertTextExpressions_TmxR9v10 = kNotWritten;
inline constexpr ConversionAct ConvertTextExpressionAlignment_TmxR9a2 = kNotWritten;
inline constexpr ConversionAct ConvertLyricOptions_TmxR9a2 = kNotWritten;
inline constexpr ConversionAct ConvertShapeExpressions_TmxR9a3 = kNotWritten;
inline constexpr ConversionAct AddExpressionBaselines_TmxR9a3 = kNotWritten;
inline constexpr ConversionAct ConvertLyricOptions_TmxR9b6 = kNotWritten;
inline constexpr ConversionAct ConvertNoteExprAssignments_TmxR9b11 = kNotWritten;
inline constexpr ConversionAct ConvertExpressionAlignment_TmxR9b22 = kNotWritten;
inline constexpr ConversionAct ConvertBaselines_TmxR12b15 = kNotWritten;
inline constexpr ConversionAct ConvertMeasExpressions_TmxR13a13 = kNotWritten;
