#pragma once

#include "engine/files/conversion/steps.h"

// What the care of today's documents does for old ones too.

inline constexpr ConversionAct CheckTextReferences_TmxR9 = kNotWritten;
inline constexpr ConversionAct StripUnusedFonts_TmxR32 = kNotWritten;
inline constexpr ConversionAct AddSmartShapeLineStyles_TmxR5 = kNotWritten;
inline constexpr ConversionAct AddBendCurveLineStyle_TmxR8 = kNotWritten;
inline constexpr ConversionAct ScaleMusicFont_TmxR6 = kNotWritten;
inline constexpr ConversionAct NoteTextEncoding_TmxR7 = kNotWritten;
