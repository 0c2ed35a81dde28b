#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"
#include "engine/records/points.h"
#include "engine/records/units.h"
#include "engine/score/marks/chords.h"

// Dialogs that ask what is to change in a region. No command of this edition opens them. Each answers true on
// OK, and leaves its record alone otherwise.

struct NOTEDUR_STUFF {
    bool byPercent = true;
    int16_t percent = 100;
    ODU from, to;  // unless by percent
    bool tupletsToo = false, rebar = false;
};
// Also false when the percentage changes nothing.
bool ChangeNoteDurDialog(WindowRef parent, NOTEDUR_STUFF& change);

struct NoteheadChange {
    enum Find { kAll, kNormal, kCharacter } find = kAll;
    bool toCharacter = false;
    uint8_t from = 0, to = 0;  // of the noteheads' font; 0: all or normal ones
};
bool ChgNoteheadDialog(WindowRef parent, NoteheadChange& change);

struct CHORD_STUFF {
    ChordAssign mask, values;  // the bits that change, and what they become; the offsets are in `values`
    bool addsOffsets = false;
    int16_t chromatic = 0, diatonic = 0;

    CHORD_STUFF();  // changes nothing
};
bool ChangeChordDialog(WindowRef parent, CHORD_STUFF& change);

// Of expressions or articulations.
struct MarkChange {
    int16_t find = 0;         // a definition; 0: all
    int16_t replacement = 0;  // 0: they stay what they are
    EPOINT offset = {};
    bool setsPosition = false;  // else the offset is added
};
bool ChangeStaffExpressionsDialog(WindowRef parent, MarkChange& change);
bool PosArticDialog(WindowRef parent, MarkChange& change);
