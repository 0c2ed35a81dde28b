#pragma once

#include "engine/files/conversion/steps.h"

// Options of a document: records, words and units that changed, and the table of its fonts.

void MakeFontTable_TmxR32(Conversion& conversion);
void SetDefaultFonts(Conversion& conversion);
void ConvertOptions_TmxR30(Conversion& conversion);
void ConvertTabGraceSize_TmxR30(Conversion& conversion);
void ConvertSlashes_TmxR30(Conversion& conversion);
void ConvertFontOptions_TmxR30(Conversion& conversion);
void ConvertHyphenSeparation_TmxR30(Conversion& conversion);
void ConvertOptions_TmxR32(Conversion& conversion);
void KeepSlurConnectStyles_TmxR32(Conversion& conversion);
void ConvertFlagAdjustmentGlobals(Conversion& conversion);
void LoadFontTable(Conversion& conversion);
void ConvertOptionBlock_TmxR30(Conversion& conversion);
void ConvertKeyFormats_TmxR30(Conversion& conversion);
void AddChordFont_TmxR32(Conversion& conversion);
void SplitLeftBarlines_TmxR33(Conversion& conversion);
void ConvertBeamOptions_TmxR33(Conversion& conversion);
void ConvertOptions_TmxR35d9(Conversion& conversion);
void ConvertMeasureRestDefault_TmxR35(Conversion& conversion);
void ConvertOptions_TmxR35b2(Conversion& conversion);
void AddFonts_TmxR35b6(Conversion& conversion);
void AddFont_TmxR35b8(Conversion& conversion);
void ConvertStemConnections_TmxR35(Conversion& conversion);
void AddFont_TmxR35b3(Conversion& conversion);
void AddFonts_TmxR36(Conversion& conversion);
void ConvertTabWhiteOut_TmxR37b3(Conversion& conversion);
void ConvertChordNaturals_TmxR37b3(Conversion& conversion);
void ConvertEmptyMeasureRest_TmxR37b4(Conversion& conversion);
void AddFont_TmxR37b6(Conversion& conversion);
void ConvertOptions_TmxR37b12(Conversion& conversion);
void ConvertEmptyMeasureRest_TmxR38b2(Conversion& conversion);
void ConvertSlashLifts_TmxR38b5(Conversion& conversion);
void ConvertTieOptions_TmxR38(Conversion& conversion);
void ConvertMetatoolKeys_TmxR38(Conversion& conversion);
void CheckBorvane71_Tmx30a1(Conversion& conversion);
void ConvertSyllablePositions_TmxR4(Conversion& conversion);
void ConvertOptions_TmxR4b10(Conversion& conversion);
void ConvertBeamSettings_TmxR5(Conversion& conversion);
void ConvertStaffOptions_TmxR5(Conversion& conversion);
void ConvertLeftBarlines_TmxR5(Conversion& conversion);
void ConvertShapeNoteOption_TmxR5(Conversion& conversion);
void ConvertRestLedgerLines_TmxR6(Conversion& conversion);
void ConvertBracketPosition_TmxR9(Conversion& conversion);
void ConvertEndingPeriods_TmxR10(Conversion& conversion);
void ConvertOptions_TmxR10v4(Conversion& conversion);
void ConvertPlayedRegion_TmxR11b13(Conversion& conversion);
void ConvertPlayedPasses_TmxR12b68(Conversion& conversion);
void StoreFontTable(Conversion& conversion);
