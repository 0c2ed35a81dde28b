#pragma once

#include "engine/files/conversion/steps.h"

// Playback, and the metatools.

inline constexpr ConversionAct ConvertInitialPatchData = kNotWritten;
inline constexpr ConversionAct Convert380_Metatools = kNotWritten;
inline constexpr ConversionAct AddClefMetatools_TmxR6 = kNotWritten;
inline constexpr ConversionAct ConvertInsertInfo_TmxR6 = kNotWritten;
inline constexpr ConversionAct ConvertMetaToolsWin_TmxR7b4 = kNotWritten;
inline constexpr ConversionAct ConvertLivelyPlaybackDefault_TmxR9b22 = kNotWritten;
inline constexpr ConversionAct ResetLPEntryFlags_R10a9 = kNotWritten;
inline constexpr ConversionAct ConvertPlayInst_R11v7 = kNotWritten;
inline constexpr ConversionAct ConvertAllOutputChannels_R11v7 = kNotWritten;
inline constexpr ConversionAct ConvertPlayDefs_R11v8 = kNotWritten;
inline constexpr ConversionAct ConvertChannelPlaySpecs_R11a4 = kNotWritten;
inline constexpr ConversionAct ConvertAUVSTPresets_TmxR12 = kNotWritten;
