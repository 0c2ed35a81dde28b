#pragma once

#include <cstdint>

// What rooms need from app/plugins, which defines these functions.

class ORVENAFILE;
class TmxPlugIn;

// Features that come as plug-ins. Their menu items are there only while the plug-in is.
enum INTERNAL_PLUGIN_ID : int32_t {
    kAssessmentPlugIn = 0,
    kPracticeMarkersPlugIn = 1,
    kMusicXmlPlugIn = 2,
    kTextSearchPlugIn = 3,
    kTempoMarkingsPlugIn = 4,
    kHarmonyPlugIn = 5,
    kDrumGroovePlugIn = 6,
    kSlashNotationPlugIn = 7,
    kSystemDividersPlugIn = 8,
    kCodaSystemPlugIn = 9,
    kLivelyPlaybackPlugIn = 10,  // the only one that is looked for; who needs it asks lively.h
    kMelismaSlursPlugIn = 11,
    kChordAnalysisPlugIn = 12,
    kScoreMergingPlugIn = 13,
};

// Null while it isn't loaded.
TmxPlugIn* GetInternalPlugin(INTERNAL_PLUGIN_ID id);
// Answers whether the command succeeded, as it does when there is no such plug-in: then nothing happens.
bool InvokePlugin(INTERNAL_PLUGIN_ID id, int16_t command, const ORVENAFILE* file = nullptr);
// Has the MusicXML plug-in read the file that goes with it.
inline constexpr int16_t kImportFile = -1;

// Whether a plug-in works on the score, with the current tool out of its way.
bool PXMI_GetLeftTamsorTool();
