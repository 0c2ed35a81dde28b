#pragma once

#include "engine/files/conversion/steps.h"

// The music of releases 2 and 3: measures, metres, entries, clefs, tuplets, repeats.

void RetagDetails_Tmx30a1(Conversion& conversion);
void ConvertMeasTextAssigns_Tmx30b26(Conversion& conversion);
void AddOldFlags_Tmx30a1(Conversion& conversion);
void GiveNoteIDs_Tmx30a1(Conversion& conversion);
void ConvertEntryFlags_Tmx30a1(Conversion& conversion);
void ConvertFrameAttributes_Tmx30a1(Conversion& conversion);
void ConvertOutputChannels_Tmx30a1(Conversion& conversion);
void ConvertTextLayouts_Tmx30a1(Conversion& conversion);
void ConvertDetails1077_Tmx30a1(Conversion& conversion);
void ConvertTimeSigs_Tmx30b17(Conversion& conversion);
void ConvertBEATCHART(Conversion& conversion);
void ConvertOssiaHeaders_Tmx30a1(Conversion& conversion);
void ConvertFrameDurations_Tmx30a1(Conversion& conversion);
void ConvertStaffAttributes_Tmx30a1(Conversion& conversion);
void ConvertClefLists_30a1(Conversion& conversion);
void ConvertTitles_Tmx30a1(Conversion& conversion);
void ConvertLyrics_Tmx30a1(Conversion& conversion);
void ConvertStaffSlots_Tmx30a1(Conversion& conversion);
void DeletePlayDefs_Tmx30a1(Conversion& conversion);
void ConvertMeasureNumbers_Tmx30a1(Conversion& conversion);
void ConvertRepeatEnclosures_Tmx30a1(Conversion& conversion);
void ConvertRehearsalMarks_Tmx30a1(Conversion& conversion);
void MoveStaffLists_Tmx30a1(Conversion& conversion);
void ConvertRepeats(Conversion& conversion);
void ConvertChordFlags_Tmx30b21(Conversion& conversion);
void ConvertMetreAbbreviations_TmxR32(Conversion& conversion);
void SortNotes_TmxR33(Conversion& conversion);
void ConvertCompositeTimeSigs(Conversion& conversion);
void ConvertTuplets_Tmx3_3v3(Conversion& conversion);
void ConvertMusicFlags_TmxR35(Conversion& conversion);
void ConvertMirroredShapes_TmxR35(Conversion& conversion);
void ConvertPageTexts_TmxR37b5(Conversion& conversion);
void DeleteBrokenCells_TmxR5(Conversion& conversion);
void ConvertOldChords_TmxR5(Conversion& conversion);
void SaveStaffGroups_TmxR5(Conversion& conversion);
void HideNumbersOfTapTempoStaff_TmxR11(Conversion& conversion);
void DeleteStaffSpec0_TmxR12(Conversion& conversion);
void SaveFrames_TmxR38(Conversion& conversion);
