#pragma once

#include "engine/files/conversion/steps.h"

// The music of releases 2 and 3: measures, metres, entries, clefs, tuplets, repeats.

inline constexpr ConversionAct RetagDetails_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertMeasTextAssigns_Tmx30b26 = kNotWritten;
inline constexpr ConversionAct AddOldFlags_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct GiveNoteIDs_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertEntryFlags_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertFrameAttributes_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertOutputChannels_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertTextLayouts_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertDetails1077_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertTimeSigs_Tmx30b17 = kNotWritten;
inline constexpr ConversionAct ConvertBEATCHART = kNotWritten;
inline constexpr ConversionAct ConvertOssiaHeaders_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertFrameDurations_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertStaffAttributes_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertClefLists_30a1 = kNotWritten;
inline constexpr ConversionAct ConvertTitles_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertLyrics_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertStaffSlots_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertPlayDefs_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertMeasureNumbers_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertRepeatEnclosures_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertRehearsalMarks_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct MoveStaffLists_Tmx30a1 = kNotWritten;
inline constexpr ConversionAct ConvertRepeats = kNotWritten;
inline constexpr ConversionAct ConvertChordFlags_Tmx30b21 = kNotWritten;
inline constexpr ConversionAct ConvertMetreAbbreviations_TmxR32 = kNotWritten;
inline constexpr ConversionAct SortNotes_TmxR33 = kNotWritten;
inline constexpr ConversionAct ConvertCompositeTimeSigs = kNotWritten;
inline constexpr ConversionAct ConvertTuplets_Tmx3_3v3 = kNotWritten;
inline constexpr ConversionAct ConvertMusicFlags_TmxR35 = kNotWritten;
inline constexpr ConversionAct ConvertHiddenFrames_TmxR35 = kNotWritten;
inline constexpr ConversionAct ConvertPageTexts_TmxR37b5 = kNotWritten;
inline constexpr ConversionAct DeleteBrokenCells_TmxR5 = kNotWritten;
inline constexpr ConversionAct ConvertOldChords_TmxR5 = kNotWritten;
inline constexpr ConversionAct SaveStaffGroups_TmxR5 = kNotWritten;
inline constexpr ConversionAct MarkStaffStyles_TmxR11 = kNotWritten;
inline constexpr ConversionAct DeleteStaffSpec0_TmxR12 = kNotWritten;
inline constexpr ConversionAct SaveFrames_TmxR38 = kNotWritten;
