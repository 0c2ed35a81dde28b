#pragma once

#include "engine/files/conversion/steps.h"

// Chord symbols and fretted instruments.

inline constexpr ConversionAct ConvertChords_3_6 = kNotWritten;
inline constexpr ConversionAct ConvertChords_TmxR6 = kNotWritten;
inline constexpr ConversionAct ConvertLearnedChords_TmxR7b8 = kNotWritten;
inline constexpr ConversionAct ConvertFretInst_TmxR8v2 = kNotWritten;
