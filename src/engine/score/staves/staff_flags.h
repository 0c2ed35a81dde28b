#pragma once

#include <cstdint>

// STAFFSPEC_BASE::staffFlags.
enum StaffFlag : uint16_t {
    kStaffIsAudioTrack = 0x0002,
    kStaffColorsNotes = 0x0004,  // by pitch
    kStaffNameInParts = 0x0008,
    kStaffHidesLyrics = 0x0010,
    kStaffHasNoteheadFont = 0x0020,
    kStaffNoUpperRepeatDot = 0x0040,
    kStaffHasNoteShapes = 0x0080,
    kStaffTabDefaults = 0x0100,
    kStaffIsTablature = 0x0200,  // unless kStaffIsPercussion is set too
    kStaffHidesFretboards = 0x0800,
    kStaffHasStyles = 0x1000,  // assigned in the score or in some part
    kStaffIsPercussion = 0x2000,
    kStaffFlatBeams = 0x4000,
    kStaffNoLowerRepeatDot = 0x8000,

    kStaffNotation = kStaffHasNoteShapes | kStaffIsTablature | kStaffIsPercussion,
};

// STAFFSPEC_BASE::staffOptions.
enum StaffOption : uint16_t {
    kStaffIgnoresKeys = 0x0001,  // its notes are stored in C major
    kStaffHidesChords = 0x0002,
    kStaffIsHidden = 0x0004,  // keeps its place and draws nothing
    kStaffHidesClefs = 0x0008,
    kStaffHidesMetres = 0x0010,
    kStaffHidesKeys = 0x0020,
    kStaffNoRepeatBars = 0x0040,
    kStaffNoBarlines = 0x0080,
    kStaffNoNameInScore = 0x0100,
    kStaffRepeatsOnlyForced = 0x0200,  // endings and text repeats too
    kStaffHidesMeasureNumbers = 0x0400,
    kStaffExpressionsOnlyForced = 0x0800,  // of measures; they don't play on it either
    kStaffHasOwnMetre = 0x4000,
    kStaffHasOwnKey = 0x8000,
};

// STAFFSPEC_BASE::stemSettings.
enum StemSetting : uint16_t {
    kTabShowsClef = 0x0001,
    kStaffShowsRests = 0x0002,
    kStaffShowsTies = 0x0004,  // and the notes that they lead to
    kStaffShowsDots = 0x0008,
    kStaffShowsStems = 0x0010,
    kStemsForcedDown = 0x0020,
    kStemsForcedUp = 0x0040,
    kStemsStartAtStaff = 0x0080,  // start offsets count from the staff, not from the notes
    kStemsUseEndOffsets = 0x0100,
    kTabShowsLetters = 0x0200,  // for fret numbers
    kStaffShowsBeams = 0x0400,
    kTabErasesLines = 0x0800,  // behind fret numbers
    kStemsUseStartOffsets = 0x1000,
    kStaffShowsTuplets = 0x2000,
};

enum STEM_DIRECTION : int32_t { kStemsNormal = 1, kStemsAlwaysUp = 2, kStemsAlwaysDown = 3 };

// The tap-tempo staff: hidden, with a note for each beat that was tapped.
inline constexpr int16_t kTapTempoStaff = 32767;
