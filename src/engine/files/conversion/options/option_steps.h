#pragma once

#include "engine/files/conversion/steps.h"

// Options of a document: records, words and units that changed, and the table of its fonts.

inline constexpr ConversionAct MakeFontTable_TmxR32 = kNotWritten;
inline constexpr ConversionAct SetDefaultFonts = kNotWritten;
inline constexpr ConversionAct ConvertOptions_TmxR30 = kNotWritten;
inline constexpr ConversionAct ConvertTabGraceSize_TmxR30 = kNotWritten;
inline constexpr ConversionAct ConvertSlashes_TmxR30 = kNotWritten;
inline constexpr ConversionAct ConvertFontOptions_TmxR30 = kNotWritten;
inline constexpr ConversionAct ConvertHyphenSeparation_TmxR30 = kNotWritten;
inline constexpr ConversionAct ConvertOptions_TmxR32 = kNotWritten;
inline constexpr ConversionAct KeepSlurConnectStyles_TmxR32 = kNotWritten;
inline constexpr ConversionAct ConvertFlagAdjustmentGlobals = kNotWritten;
inline constexpr ConversionAct LoadFontTable = kNotWritten;
inline constexpr ConversionAct ConvertOptionBlock_TmxR30 = kNotWritten;
inline constexpr ConversionAct ConvertKeyFormats_TmxR30 = kNotWritten;
inline constexpr ConversionAct AddChordFont_TmxR32 = kNotWritten;
inline constexpr ConversionAct ConvertBeamOptions_TmxR33 = kNotWritten;
inline constexpr ConversionAct ConvertOptions_TmxR35d9 = kNotWritten;
inline constexpr ConversionAct ConvertMeasureRestDefault_TmxR35 = kNotWritten;
inline constexpr ConversionAct ConvertOptions_TmxR35b2 = kNotWritten;
inline constexpr ConversionAct AddFonts_TmxR35b6 = kNotWritten;
inline constexpr ConversionAct AddFont_TmxR35b8 = kNotWritten;
inline constexpr ConversionAct ConvertStemConnections_TmxR35 = kNotWritten;
inline constexpr ConversionAct AddFont_TmxR35b3 = kNotWritten;
inline constexpr ConversionAct AddFonts_TmxR36 = kNotWritten;
inline constexpr ConversionAct ConvertOption20_TmxR37b3 = kNotWritten;
inline constexpr ConversionAct ConvertOption51_TmxR37b3 = kNotWritten;
inline constexpr ConversionAct ConvertOption23_TmxR37b4 = kNotWritten;
inline constexpr ConversionAct AddFont_TmxR37b6 = kNotWritten;
inline constexpr ConversionAct ConvertOptions_TmxR37b12 = kNotWritten;
inline constexpr ConversionAct ConvertOption23_TmxR38b2 = kNotWritten;
inline constexpr ConversionAct ConvertSlashLifts_TmxR38b5 = kNotWritten;
inline constexpr ConversionAct ConvertTieOptions_TmxR38 = kNotWritten;
inline constexpr ConversionAct ConvertOptionBytes_TmxR38 = kNotWritten;
inline constexpr ConversionAct CheckBorvane71_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertSyllablePositions_TmxR4 = kNotWritten;
inline constexpr ConversionAct ConvertOptions_TmxR4b10 = kNotWritten;
inline constexpr ConversionAct ConvertBeamSettings_TmxR5 = kNotWritten;
inline constexpr ConversionAct ConvertStaffOptions_TmxR5 = kNotWritten;
void ConvertLeftBarlines_TmxR5(Conversion& conversion);
void ConvertShapeNoteOption_TmxR5(Conversion& conversion);
void ConvertRestLedgerLines_TmxR6(Conversion& conversion);
void ConvertBracketPosition_TmxR9(Conversion& conversion);
void ConvertEndingPeriods_TmxR10(Conversion& conversion);
void ConvertOptions_TmxR10v4(Conversion& conversion);
void ConvertPlayedRegion_TmxR11b13(Conversion& conversion);
void ConvertPlayedPasses_TmxR12b68(Conversion& conversion);
inline constexpr ConversionAct StoreFontTable = kNotWritten;
