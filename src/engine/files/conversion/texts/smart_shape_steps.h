#pragma once

#include "engine/files/conversion/steps.h"

// Smart shapes: slurs, hairpins, lines.

inline constexpr ConversionAct fullwash_dysmarts_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertSmartShapes_32b7 = kNotWritten;
inline constexpr ConversionAct ConvertSmartShapes_TmxR5 = kNotWritten;
inline constexpr ConversionAct ConvertSmartShapes_TmxR9b6 = kNotWritten;
inline constexpr ConversionAct ConvertSmartShapeLyricTags_R11b1 = kNotWritten;
inline constexpr ConversionAct ConvertSmartShapeLyricTags_R11b22 = kNotWritten;
