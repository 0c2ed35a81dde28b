#pragma once

#include <cstdint>

// What an entry is and how its stem goes: `flags` of stored and working entries. A bit named kHas... says
// that details of that kind may exist; who writes the first one sets it, who deletes the last one clears it.
enum EntryFlag : uint32_t {
    kStemUp = 0x00000001,
    kSplitStem = 0x00000002,        // some notes hang on an up stem, the others on a down stem
    kDoubleStem = 0x00000004,       // all notes have both stems
    kReverseDownStem = 0x00000008,  // the down stem stands on the other side
    kReverseUpStem = 0x00000010,
    kHasCrossStaffNotes = 0x00000040,
    kHasBeamAlterations = 0x00000080,  // of beams and stems
    kStemFrozen = 0x00000100,          // kStemUp was chosen by hand
    kHasBeamBreaks = 0x00000400,       // of secondary beams
    kBeamStart = 0x00000800,
    kHasDotOrTieAlterations = 0x00001000,
    kTiesFollowStem = 0x00002000,  // the layer asks for it
    kHasBeamExtensions = 0x00004000,
    kIgnoredEntry = 0x00008000,  // hidden by the user
    kHasPerformanceData = 0x00020000,
    kHasTuplets = 0x00080000,  // they start here
    kHasLyrics = 0x00100000,
    kHasArticulations = 0x00200000,
    kHasNoteAlterations = 0x00400000,  // noteheads, accidentals, respelling, strings, entry size
    kGraceNote = 0x00800000,
    kFloatingRest = 0x01000000,  // its height follows the layer
    kHasChords = 0x04000000,
    kVoice2 = 0x10000000,
    kLaunchesVoice2 = 0x20000000,  // the voice-2 entries that follow start together with this one
    kNoteEntry = 0x40000000,       // a note or chord; clear: a rest
    kValidEntry = 0x80000000,      // every stored entry has it; one without it ends a frame

    kStemFlags = kSplitStem | kDoubleStem | kReverseDownStem | kReverseUpStem,
};

// `flags2` of stored and working entries.
enum EntryFlag2 : uint16_t {
    kHasNoteExpressions = 0x0001,
    kFillRest = 0x0002,        // a rest that only plugs a gap of the second voice
    kTieEndsChanged = 0x0004,  // accidentals are to be decided again
    kInTuplet = 0x0008,        // working only: the actual duration comes from a tuplet
    kSplitFillRest = 0x0010,   // alone: a plugging rest that was cut, and stays
    kHasSmartShapes = 0x0020,
    kNoLedgerLines = 0x0040,
    kNotesOrdered = 0x0080,  // from low to high, as pitched notes
    kGraceSlash = 0x0100,
    kFlatBeam = 0x0200,
    kNotPlayedEntry = 0x0400,
    kBeamStartProtected = 0x1000,  // from automatic rebeaming

    kGapRest = kFillRest | kSplitFillRest,
};
