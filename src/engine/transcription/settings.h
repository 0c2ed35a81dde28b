#pragma once

#include <cstdint>
#include <functional>

#include "engine/records/units.h"
#include "engine/transcription/chopping.h"

// How played notes are written down: settings of the program. Those of chopping.h belong to them.

enum QuantizeMode : int32_t {
    kFixedGrid = 0,
    kFloatingGrid = 1,  // each beat is divided as its notes need it
    kFloatingGridWithTuplets = 2,
    kGridOfOnsets = 3,  // into as many parts as it has chords
};

// What becomes of notes below the resolution.
enum ShortNoteMode : int32_t { kKeepGraceNotes = 0, kDropShortNotes = 1, kLengthenShortNotes = 2 };

inline QuantizeMode FQ_Mode = kFloatingGridWithTuplets;
inline int16_t StandardQuantResolution = 256;  // ODU
inline int16_t FQ_TEMPER = 128;                // ODU: a time within half of it of a point is that point
inline bool FQ_USERS_TEMPER = false;           // else it follows the resolution
inline int16_t FQ_RM_SMALL_NOTES = 20;         // ODU: shorter notes were not meant
inline bool FQ_MINIMIZE_RESTS = true;
inline ShortNoteMode GraceNoteMode = kLengthenShortNotes;
inline bool noVOICE2 = true;  // single chords: each ends where the next one starts
inline bool CaptureVelocity = true, CaptureDurations = true;

// Of the run: a program wrote the notes, not a hand, and whole ticks alone move them.
inline bool NotesAreExact = false;
inline constexpr ODU kInexact = 5;

// Between two staves. All are MIDI keys, or semitones.
inline int16_t SplitKeyNumber = 60;
inline int16_t HandWidth = 13;
inline int32_t RightHandPos = 65, LeftHandPos = 48;  // where each hand played last

// Where the measures of an imported file get keys and metres from, and its staves their tracks.
enum TRMIDI_KEYSIG_MODE : int32_t {
    kKeysOfFile = 18,
    kInferredKeys = 19,
    kConfirmedKeys = 20,
    kFixedKey = 21
};
enum TRMIDI_TIMESIG_MODE : int32_t { kMetresOfFile = 23, kFixedMetre = 24 };
enum TRMIDI_TRACK_ASSIGN_MODE : int32_t {
    kStaffForEachTrack = 0,
    kStaffForEachChannel = 1,
    kKeepTrackMap = 2,
    kAskForTrackMap = 3,
};
inline TRMIDI_KEYSIG_MODE KS_TrMode = kKeysOfFile;
inline TRMIDI_TIMESIG_MODE TS_TrMode = kMetresOfFile;
inline TRMIDI_TRACK_ASSIGN_MODE TrackAssignmentMode = kStaffForEachTrack;

// Around each transcription. It starts without a grid and with empty hands, and leaves none; the settings are
// afterwards as they were.
class SaveTranscriptionSettings {
public:
    SaveTranscriptionSettings();
    ~SaveTranscriptionSettings();
    SaveTranscriptionSettings(const SaveTranscriptionSettings&) = delete;
    SaveTranscriptionSettings& operator=(const SaveTranscriptionSettings&) = delete;

private:
    std::function<void()> put_back_;
};
