#pragma once

#include "engine/records/drawing.h"
#include "engine/records/note.h"
#include "engine/records/tie_options.h"
#include "engine/records/units.h"
#include "engine/reports/entry_items.h"
#include "engine/reports/report_table.h"

struct EHRECT;
struct ENTRYBOUNDRECTS;
struct TENTRY;
enum NotationKind : int32_t;

// NOTEREPORT::flags.
enum NoteReportFlag : uint16_t {
    kReportedBelowMiddle = 0x0001,  // of the staff
    kReportedTieStart = 0x0002,
    kReportedTieEnd = 0x0004,
};

// One drawn notehead; `item` is the note's id.
class NOTEREPORT : public ReportOf<NOTEREPORT, Entry_Attached_Report_Obj, kReportNote, TTID_SimpleEntry> {
public:
    uint16_t flags = 0;
    ENOTE note;
    OVPU offset;                  // its height above ENTREPORT::baseY, at the scale of the staff
    int32_t staffLocation = 0;    // StaffLocation
    EBOUNDRECT accidental, dots;  // empty when it has none

    bool IsOnLine() const { return staffLocation <= 1; }
    auto key() const { return item; }
    bool operator==(const NOTEREPORT& other) const {
        return Report_Object::operator==(other) && accidental == other.accidental && dots == other.dots;
    }
};
using NOTERPTTABLE = TMXLIST<NOTEREPORT>;

using Entry_Attached_Table = ReportTable<Note_Att_Expression_Object, Articulation_Object, Lyric_Object,
                                         Chord_Object, Fretboard_Object>;

// ENTREPORT::reportFlags.
enum EntryReportFlag : uint16_t {
    kReportHasStem = 0x0001,
    kReportHasAccidentals = 0x0002,
    kReportHasDots = 0x0008,
    kReportWithoutNotes = 0x0010,  // drawn without them: ties and slides take it for a rest
    kReportTabStems = 0x0020,      // on a tablature staff that shows stems
    kReportStemForcedUp = 0x0040,
    kReportStemForcedDown = 0x0080,
};

// One drawn entry. Slurs, ties and word extensions take their ends from it. Its bounds are those of the
// noteheads, or of the rest.
class ENTREPORT : public ReportOf<ENTREPORT, IMT_Attached_Report_Obj, kReportEntry, TTID_SimpleEntry> {
public:
    int32_t entnum = 0;  // its key; 0 for slashes, which stand for no entry
    int16_t layer = 0;
    ODU elapsed;              // where it starts in the measure
    ODU duration;             // as written
    uint32_t entryFlags = 0;  // EntryFlag, with kStemUp as it was drawn
    uint16_t reportFlags = 0;
    STEMTYPE stemType = kPlainStem;
    NotationKind notation{};

    EBOUNDRECT stem;             // the first stem with its flag
    OVPU stemOffset;             // on the page, from the notes' left edge; 0 unless notes stand on both sides
    OVPU accidentalsX, dotsX;    // on the page: outer edges, the notes' own where there are none
    OVPU notesLeft, notesRight;  // from the start of the measure's music, at the scale of the staff, as the
    OVPU baseY;                  // heights: of the notes' reference position
    OVPU staffY;                 // and of the top staff line
    NOTERPTTABLE notes;          // from low to high, none for a rest
    Entry_Attached_Table attached;

    ENTREPORT() = default;
    ENTREPORT(const TENTRY& entry, int16_t layer, STEMTYPE stem_type, const ENTRYBOUNDRECTS& drawn,
              const EBOUNDRECT& stem, bool stem_up);

    auto key() const { return entnum; }
    bool has(EntryReportFlag flag) const { return (reportFlags & flag) != 0; }
    // With a flag of kReportWithoutNotes too.
    bool is_rest() const;
    bool is_in(int16_t layer, int16_t voice) const;  // both count from 0; -1 = any

    int16_t GetNoteOffset(int16_t note_id) const;  // the note's index, or -1
    OVPU GetHVal(int16_t note) const;              // its height; baseY for a bad index
    // The next note above or below is a second away.
    bool IsNoteAbove(int16_t note) const;
    bool IsNoteBelow(int16_t note) const;
    bool IsHighNote(int16_t note) const { return note == notes.count() - 1; }
    bool IsLowNote(int16_t note) const { return note == 0; }
    // At or above the highest head, at or below the lowest one.
    bool IsHigherThanHighNote(OVPU y) const;
    bool IsLowerThanLowNote(OVPU y) const;

    int16_t CountTies(TieSide side) const;
    int16_t WhichTie(int16_t note, TieSide side) const;  // how many tied notes lie below it
    bool IsNoteTieLaunch(int16_t note, TieSide side) const;

protected:
    EBOUNDRECT area() const override;  // with the stem
};
