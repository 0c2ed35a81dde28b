#pragma once

#include "engine/files/conversion/steps.h"

// Shapes, and what is made of them: expressions, articulations, enclosures.

inline constexpr ConversionAct ConvertSHAPEDEF_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertShapeReferences_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertShapeExprDefs_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertArticDefs_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertTextExprDef_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertNoteExprAssigns_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertMeasExprAssign_Step1 = kNotWritten;
inline constexpr ConversionAct ConvertArticDefBanks_TmxR33 = kNotWritten;
inline constexpr ConversionAct StripOldSmartObjects = kNotWritten;
inline constexpr ConversionAct ConvertMeasExprAssign_Step2 = kNotWritten;
