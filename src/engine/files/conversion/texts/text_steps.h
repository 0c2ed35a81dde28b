#pragma once

#include "engine/files/conversion/steps.h"

// Text blocks, titles, names of staves and groups, and the characters that texts are made of.

inline constexpr ConversionAct ConvertTextBlocks = kNotWritten;
inline constexpr ConversionAct ConvertTitlesToTextBlocks = kNotWritten;
inline constexpr ConversionAct ConvertStaffNames = kNotWritten;
inline constexpr ConversionAct ConvertTextBlocksAgain = kNotWritten;
inline constexpr ConversionAct ConvertTextBlockDefaultFonts = kNotWritten;
inline constexpr ConversionAct ConvertNAMESPEC = kNotWritten;
inline constexpr ConversionAct ConvertDuplicateTextBlocks = kNotWritten;
inline constexpr ConversionAct ConvertTextDefaultFonts = kNotWritten;
inline constexpr ConversionAct ConvertMeasText_TmxR6 = kNotWritten;
inline constexpr ConversionAct ConvertMarbethEncoding_TmxR7b3 = kNotWritten;
inline constexpr ConversionAct ConvertNEWTEXTBLOCK_TmxR9v10 = kNotWritten;
inline constexpr ConversionAct ConvertTextBlocks_R11v14 = kNotWritten;
inline constexpr ConversionAct ConvertNEWTEXTBLOCK_R11a6 = kNotWritten;
inline constexpr ConversionAct ConvertHeaderText_TmxR13v17 = kNotWritten;
inline constexpr ConversionAct ConvertMacCharSet_TmxR7b16 = kNotWritten;
