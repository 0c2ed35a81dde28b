// The places of transcription and of MIDI files in the settings file.
#include "app/shell/life/preferences.h"
#include "engine/transcription/midi_files/options.h"
#include "engine/transcription/settings.h"

namespace {

const Preferences kStoredTranscription{
    Preference(16, GraceNoteMode).within(kKeepGraceNotes, kLengthenShortNotes),
    Preference(18, noVOICE2),
    Preference(22, CaptureVelocity),
    Preference(24, CaptureDurations),
    Preference(28, StandardQuantResolution).within(1, INT16_MAX),
    Preference(166, FQ_Mode).within(kFixedGrid, kGridOfOnsets),
    Preference(170, FQ_TEMPER).within(2, INT16_MAX),
    Preference(172, SplitKeyNumber).within(0, 127),
    Preference(276, RightHandPos).wide().within(0, 127),
    Preference(280, LeftHandPos).wide().within(0, 127),
    Preference(284, HandWidth).within(1, 127),
    Preference(472, FQ_MINIMIZE_RESTS),
    Preference(474, FQ_USERS_TEMPER),
    Preference(476, FQ_RM_SMALL_NOTES),
};

const Preferences kStoredMidiFileOptions{
    Preference(20, CaptureTempoChanges),
    Preference(26, CaptureMidiExprData),
    Preference(30, KS_TrMode).within(kKeysOfFile, kFixedKey),
    Preference(32, TS_TrMode).within(kMetresOfFile, kFixedMetre),
    Preference(394, ConvertMarkersToBookmarks),
    Preference(396, DoBookmarksToMarkers),
    Preference(482, g_bShowMIDIOptionsOnOpen),
    Preference(484, g_tmMIDIOptionsTimeSig.beats),
    Preference(486, g_tmMIDIOptionsTimeSig.beatDur),
    Preference(488, g_tmMIDIOptionsTimeSig.flags),
    Preference(490, g_nMIDIOptionsKeySig),
    Preference(492, g_bShowMIDIExportDlgOnSave),
    Preference(494, g_nMIDIOptionsExportFormat).within(kSingleTrack, kTrackForEachInstrument),
    Preference(570, g_bCreateInstrumentsOnMidiImport),
    Preference(572, g_bUseGeneralMIDINamingOnMidiImport),
};

}  // namespace
