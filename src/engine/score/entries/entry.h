#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/fonts.h"
#include "engine/records/rectangles.h"
#include "engine/records/units.h"
#include "engine/score/entries/note_info.h"
#include "engine/store/tables/entries.h"

class EKeySig;
class KCFretInst;
struct FETCH_TCD_PARAMS;
struct STAFFSPEC;

// TENTRY::visibility.
enum EntryShown : uint16_t {
    kShowsEntry = 0x0001,
    kShowsChords = 0x0002,
    kShowsLyrics = 0x0004,
    kShowsArticulations = 0x0008,
    kShowsNoteExpressions = 0x0010,
    kShownShaded = 0x0020,  // a hidden entry, while those are to be seen
    kIgnoresAccidentalAlterations = 0x0080,
    kRestMovesWithBeam = 0x2000,
    kLeavesNoReport = 0x4000,  // outside of the drawn part of a split measure
    kDrawnInBeam = 0x8000,

    kShowsAll = 0x001F,
    kHidesEntry = kShowsEntry | kShowsArticulations | kShowsNoteExpressions,  // what hiding takes away
};

// TENTRY::drawFlags: what the staff shows, and more.
enum EntryDrawing : uint32_t {
    kDrawsStems = 0x0001,
    kDrawsBeams = 0x0002,
    kDrawsTies = 0x0004,
    kDrawsDots = 0x0008,
    kDrawsTuplets = 0x0010,
    kForceStemUp = 0x0020,
    kForceStemDown = 0x0040,
    kStemsFromStaff = 0x0080,
    kFixedStemEnds = 0x0100,
    kDrawsFlatBeam = 0x0200,
    kFixedStemStarts = 0x0400,
    kIsBendTarget = 0x0800,  // and hidden as such
    kDrawsChords = 0x1000,
    kDrawsLyrics = 0x2000,
    kDrawsFretboards = 0x4000,
    kShowsRespelling = 0x8000,  // the notes carry the spelling that is shown
    kDrawsLater = 0x10000,
    kColorsNotes = 0x20000,  // by pitch
};

// What the noteheads of an entry are.
enum NotationKind : int32_t {
    kOrdinaryNotes = 0,
    kTablature = 1,
    kRhythmicNotes = 2,
    kSlashes = 3,
    kShapeNotes = 4,
};

// An entry in a frame: the stored one, its place in the measure, what it really lasts, and what layout and
// drawing have worked out for it. Times are good once the frame's positions are computed, the rest once the
// frame is prepared for drawing.
struct TENTRY {
    int32_t entnum = 0;  // 0 = not stored yet
    int32_t temp = 0;    // for callers
    ODU elldur;          // start in the measure
    ODU actdur;          // after tuplets; 0 for grace notes
    ODU duration;        // as written
    OVPU posOffset;      // moved by hand
    OVPU hpos;           // horizontal position in the measure's music
    uint16_t visibility = kShowsAll;
    uint32_t flags = 0;   // EntryFlag
    uint16_t flags2 = 0;  // EntryFlag2
    int16_t numNotes = 0;
    ENOTE storedNotes[kMostNotes];  // as they were loaded
    ENOTE notes[kMostNotes];

    // ---- heights
    OVPU staffBase;                // the staff's reference position
    OVPU noteOffsets[kMostNotes];  // from there
    uint32_t staffLocations = 0;   // see GetStaffLocation
    int16_t clef = 0;
    int16_t clefMidLine = 0;  // the step of the middle line, from middle C
    OVPU stemReversalLine;    // the height of the middle line
    OFIX lineSpacing = 1536;
    OFIX staffTop, staffBottom;

    // ---- looks
    NotationKind noteheadMode = kOrdinaryNotes;
    ORVENAFONT noteheadFont;
    uint32_t drawFlags =
        kDrawsStems | kDrawsBeams | kDrawsTies | kDrawsDots | kDrawsTuplets | kDrawsChords | kDrawsLyrics;
    OFIX tabOffset;
    bool tabLetters = false, tabErasesLines = false;
    uint16_t beamDirection = 0;  // which beams start and end here

    // ---- stems, filled by drawing
    OFIX upStemX, downStemX;  // from hpos
    OVPU upStemEnd, downStemEnd;
    OVPU notesLeft, notesRight;                 // edges of the noteheads
    OFIX stemHorzOffsetUp, stemHorzOffsetDown;  // of the staff, these six
    OFIX stemStartOffsetUp, stemStartOffsetDown;
    OFIX stemEndOffsetUp, stemEndOffsetDown;
    EBOUNDRECT bounds;

    // ---- spelling
    uint16_t spellMask = 0;         // a bit for each note that is shown respelled
    uint16_t wasSpellMask = 0;      // and for those that were before
    bool codesAsTheyStand = false;  // transposed for display: no further respelling
    bool keepsRespelling = false;

    // ---- one element for each note, or empty
    std::vector<NOTEINFO> noteInfo;
    std::vector<TabNoteInfo> tabNoteInfo;
    std::vector<OldNote> oldNoteIds;

    TENTRY() = default;
    explicit TENTRY(const HENTRY& stored) { *this = stored; }
    TENTRY& operator=(const HENTRY& stored);
    void Clear() { *this = TENTRY(); }

    bool is_valid() const { return (flags & kValidEntry) != 0; }
    bool is_note() const { return (flags & kNoteEntry) != 0; }
    bool is_rest() const { return !is_note(); }
    bool IsGraceNote() const { return (flags & kGraceNote) != 0; }
    bool IsVoice2() const { return (flags & kVoice2) != 0; }
    bool IsUpstem() const { return (flags & kStemUp) != 0; }
    bool launches_voice2() const { return (flags & kLaunchesVoice2) != 0; }
    ODU end() const { return elldur + actdur; }

    // Stores the entry and links it between two others. The number used, 0 on failure.
    int32_t SaveTENTRY(int32_t entry, int32_t previous, int32_t next) const;

    // ---- notes

    int16_t CountNotes() const;
    void SetNumNotes(int16_t n);
    int16_t CreateTGFNote(int16_t index);  // the new count; the same with 12 notes already
    void DeleteTGFNote(int16_t index, bool delete_details, bool keep_selection);
    ENOTE* FindNote(int16_t code, const EKeySig& key, int16_t* index = nullptr);
    int16_t FindNoteID(int16_t id) const;  // the note's index, or -1
    int16_t GetNoteOffset(int16_t id) const { return FindNoteID(id); }
    // Gives ids to notes without one. With `update_store` the stored entry gets them too.
    bool ID_tgfentry(bool update_store, const EKeySig* key = nullptr);
    bool hlorder(const FETCH_TCD_PARAMS& params);  // from low to high; whether the order changed
    // Adds a note by scale step and alteration; makes a rest a note.
    bool fr_harmonic(int16_t step, int16_t alteration, const EKeySig& key, int16_t* index = nullptr);
    // Which notes move to the other side of the stem. Without `use_key` pitches are read in C major.
    void re_second(const EKeySig& key, bool use_key = true);
    bool allcross() const;  // all notes stand on other staves

    // ---- kinds

    void MakeRest();
    void NoteToRest();
    void RestToNote(int16_t staff, int16_t measure, ODU position, const EKeySig& key);
    void ToggleGraceNote();
    // Gives a floating rest a fixed height.
    void UnfloatFloatingRest(int16_t clef, int16_t staff, int16_t measure, const EKeySig& key,
                             const STAFFSPEC* definition, int16_t step_offset, bool keep);
    void SetTabNoteFretNumber(int16_t index, int16_t fret, bool relative, const KCFretInst& instrument,
                              const EKeySig& key, int16_t capo);

    // ---- times and heights

    // Tells playback when the position matters to it, unless `quiet`.
    void SetElldur(ODU position, bool quiet);
    // The height of a note, or of the rest (index 0), and where that is in the staff.
    OVPU adjhval(uint16_t list, int16_t system, int16_t staff, int16_t measure, int16_t index, OVPU base,
                 const STAFFSPEC& definition, const EKeySig& key, int32_t* location) const;
    int32_t GetStaffLocation(int16_t index) const { return staffLocations >> (2 * index) & 3; }
    void SetStaffLocation(int16_t index, int32_t location);
    void SetClefMidLine(int16_t line) { clefMidLine = line; }
    void SetStemReversalLine(OVPU line) { stemReversalLine = line; }
    void SetForceStemUp(bool on);
    void SetForceStemDown(bool on);
    int32_t GetTemp() const { return temp; }
    void SetTemp(int32_t value) { temp = value; }

    // ---- transposition; the first key is that of the notes before, the second that afterwards

    bool Transpose_TENTRY_Diatonic(int16_t steps, const EKeySig& from, const EKeySig& to, bool down,
                                   bool keep, bool display);
    bool Transpose_TENTRY_Chromatic(int16_t steps, int16_t alteration, const EKeySig& from, const EKeySig& to,
                                    bool down, bool keep, bool display);

    // ---- respelling: a note shown as its enharmonic. `in_store` means the note's own record, which the
    // working entry mirrors.

    bool GetSpellEnharmonically(int16_t index, bool from_store) const;
    void SetSpellEnharmonically(int16_t index, bool on);
    bool GetWasSpellEnharmonically(int16_t index) const;
    void SetWasSpellEnharmonically(int16_t index, bool on);
    void ToggleSpellEnharmonically(int16_t id, bool in_store, bool force = false);
    bool SetSpellEnharmonicallyOff(int16_t index, bool in_store);
    void ClearEnharmonicSpelling(int16_t index);  // in the score and all parts

    // ---- the selected notes: those of one entry of one document

    inline static int16_t selDocument = 0;
    inline static int32_t selEntNum = 0;
    inline static uint32_t selNotes = 0;  // a bit for each note, the highest one for a rest
    static constexpr uint32_t kRestSelected = 0x80000000;

    bool IsSelectedEntry() const;
    bool GetNoteSelected(int16_t index) const;
    bool GetRestSelected() const;
    bool GetAllNotesSelected() const;
    bool GetAnyNoteOrRestSelected() const;
    void SetNoteSelected(int16_t index, bool on);
    void SetRestSelected(bool on);
    void SetAllNotesSelected(bool on);

    // ---- data for each note; an array that exists is made new

    void AllocNoteInfo();
    void FreeNoteInfo() { noteInfo.clear(); }
    void AllocTabNoteInfo();
    void FreeTabNoteInfo() { tabNoteInfo.clear(); }
    void AllocOldNoteIDs();
    void FreeOldNoteIDs() { oldNoteIds.clear(); }
    void SetOldNoteInfo(int16_t index, int16_t id, int32_t entry);
    bool GetOldNoteInfo(int16_t index, int16_t& id, int32_t& entry) const;
};

// Look-ups among the notes of a stored entry; null or -1 when none fits.
ENOTE* MatchTCD(HENTRY& entry, int16_t code, const FETCH_TCD_PARAMS& params);
ENOTE* MatchMIDIKeyNum(HENTRY& entry, int16_t key_number, const EKeySig& key, int16_t interval,
                       bool chromatic);
ENOTE* MatchScaleTone(HENTRY& entry, const EKeySig& key, int16_t code, int16_t interval, bool chromatic);
int16_t GetNoteOffset(const HENTRY& entry, int16_t id);
// Gives the entry's notes ids, and this copy of one of them its id.
bool ID_eEnotes(int32_t entry, ENOTE* note, const EKeySig& key);
