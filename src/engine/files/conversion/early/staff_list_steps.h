#pragma once

#include "engine/files/conversion/steps.h"

// Lists of staves, groups and brackets, and what a staff was before release 4.

inline constexpr ConversionAct ConvertINSTUSED = kNotWritten;
inline constexpr ConversionAct FixIULists_350d6 = kNotWritten;
inline constexpr ConversionAct ConvertIspecAndInstatts = kNotWritten;
inline constexpr ConversionAct ConvertStaffLists = kNotWritten;
inline constexpr ConversionAct ConvertGroupSpec = kNotWritten;
