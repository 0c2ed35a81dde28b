#pragma once

#include "engine/files/conversion/steps.h"

// Playback, the presets under keys of the keyboard, and the accidentals of texts.

void ConvertInitialPatchData(Conversion& conversion);
void ConvertAllOutputChannels_R11v7(Conversion& conversion);
void ConvertPlayInst_R11v7(Conversion& conversion);
void ConvertPlayDefs_R11v8(Conversion& conversion);
void ConvertChannelPlaySpecs_R11a4(Conversion& conversion);
void ConvertLivelyPlaybackDefault_TmxR9b22(Conversion& conversion);
void ResetLPEntryFlags_R10a9(Conversion& conversion);
void ConvertAUVSTPresets_TmxR12(Conversion& conversion);

void Convert380_Metatools(Conversion& conversion);
void AddClefMetatools_TmxR6(Conversion& conversion);

void ConvertInsertInfo_TmxR6(Conversion& conversion);
