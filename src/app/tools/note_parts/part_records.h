#pragma once

#include <cstdint>

#include "app/tools/selection.h"
#include "engine/engraving/part_listener.h"
#include "engine/records/fonts.h"
#include "engine/records/note.h"

// What stands in the selection table for the small parts of the music (see switches.h). All but measures have
// their entry's number; `aux` holds the struct that is named for them.

// A part that has a record in the document has that record's tag, the others one of these.
enum UnalteredPartTag : int16_t {
    kPlainAccidentalTag = 0x2A41,
    kBeamEndTag = 0x2A45,
    kPlainNoteheadTag = 0x2A4E,
    kPlainBeamStartTag = 0x2A53,
    kPlainStemTag = 0x2A74,
    kPlainCustomStemTag = 0x7374,
};

// ---- measures: cmper1 is the measure, cmper2 the staff

struct MEASURESELECTION {
    int16_t system = 0;
    DUNIT left, right;  // of its music, counted as handles are
};

// ---- notes and accidentals: inci is that of the alteration

struct NoteSelectStuff {
    ENOTE note;
    bool asIs = false;  // see FETCH_TCD_PARAMS
    ODU duration;       // as written
    int16_t step = 0, alteration = 0;
    ODU elapsed, actualDuration;
    bool hasHeight = false, hasFont = false;  // the alteration has
    ORVENAFONT font;
};
// Puts the note records of each entry in the order of their pitches, from the lowest. Places stay selected.
void SortEntrySelections();

struct AcciSelectStuff {
    int16_t noteID = 0;
    OVPU horz, vert;  // the alteration's offsets; of one that is stacked, its left end from the entry and 0
    uint16_t character = 0, ordinaryCharacter = 0;
    bool manual = false, hasFont = false;
    ORVENAFONT font;
};

// ---- stems: the upper end, then the lower one. Custom stems have one record, at their start.

enum StemWord { kCustomStemRisesWord = 0, kUpperStemEndWord = 5 };

// ---- dots: the first one, and of several the last

struct DotSelectStuff {
    ENOTE note;
    bool firstDot = false;
};

// ---- beams and their extensions: a record for the start, then one for the end. Places are in OVPU.

enum BeamStartWord { kBeamRunWord, kBeamRiseWord, kBeamXWord, kBeamYLowWord, kBeamYHighWord, kBeamUpWord };
enum BeamEndWord { kBeamLeftWord, kBeamRightWord, kBeamIndexWord, kBeamLevelWord, kBeamKindWord };
enum BeamHandleKind : int16_t { kPrimaryBeamHandles, kSecondaryBeamHandles, kBeamExtensionHandles };

struct BeamAngleSelection {
    SELECTIONS &start, &end;

    explicit BeamAngleSelection(SELECTIONS& first) : start(first), end((&first)[1]) {}
    BeamHandleKind kind() const { return BeamHandleKind(end.data[kBeamKindWord]); }
    bool up() const { return start.data[kBeamUpWord] != 0; }
    ODU level() const { return ODU(end.data[kBeamLevelWord]); }
    EPOINT point() const;  // on its line
};
using BeamExtSelection = BeamAngleSelection;

SELECTIONS* NextBeamAngleSelection(const SELECTIONS* after, bool selected_only, bool active_only = true);
inline constexpr auto NextBeamExtSelection = NextBeamAngleSelection;

// ---- ties: five records, the first with the TIE_SEL_AUX_INFO

enum TieHandle { kTieStartHandle, kTieBendHandle, kTieEndHandle, kTieControl1, kTieControl2, kTieHandles };
enum TieWord { kTieHandleWord = 5, kTieNoteWord = 6 };  // the TieHandle times 256, with these flags
enum TieHandleFlag : int16_t { kHandleOfArrivingTie = 1, kHandleOfAlteredTie = 2, kHandleOfTieOver = 4 };

struct TIE_SEL_AUX_INFO {
    DrawnTie::End start, end;
    bool directionChosen = false;
    TIE_CTLPT_INFO controls[2];
};

// ---- lyrics: a record for each syllable, and one with kLyricEntryTag for the alignment of its entry

enum LyricWord {
    kAlignOfDocumentWord = 1,
    kJustifyOfDocumentWord = 2,
    kHasWordExtensionWord = 3,
    kLyricAlignWord = 4,
    kLyricNumberWord = 5,
    kLyricJustifyWord = 6,
};

struct LYRIC_SEL_AUX_INFO {
    OVPU left, right, baseline;
    DUNIT extensionEnd;  // counted as handles are
    LyricData lyric;     // of syllables
};
