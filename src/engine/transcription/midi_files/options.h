#pragma once

#include <cstdint>

#include "engine/score/time/time_signature.h"

// How MIDI files come in and go out: settings of the program. The modes of keys, metres and tracks stand in
// engine/transcription/settings.h.

inline bool g_bShowMIDIOptionsOnOpen = true;
inline TIMESIG g_tmMIDIOptionsTimeSig;     // for kFixedMetre
inline uint16_t g_nMIDIOptionsKeySig = 0;  // for kFixedKey
inline bool g_bCreateInstrumentsOnMidiImport = true;
inline bool g_bUseGeneralMIDINamingOnMidiImport = true;
inline bool CaptureTempoChanges = false;
inline bool CaptureMidiExprData = true;
inline bool ConvertMarkersToBookmarks = true;
inline bool ImportMIDI_ConvertLyrics = false;

enum MidiFileType : int32_t { kSingleTrack = 0, kTrackForEachInstrument = 1 };

inline MidiFileType g_nMIDIOptionsExportFormat = kTrackForEachInstrument;
inline bool DoBookmarksToMarkers = true;
inline bool g_bShowMIDIExportDlgOnSave = true;
inline bool g_bUseMeasRangeForMIDIExport = false;  // that of the playback settings; not stored
