#pragma once

#include <cstdint>

#include "engine/containers/list.h"
#include "engine/records/rectangles.h"
#include "engine/records/units.h"
#include "engine/reports/entry_report.h"

class EKeySig;
class EOBJDATA;
class LTGRAF;
struct EntryPass;
struct NoteExprAlign;
struct NoteExprAssign;

// What hangs on an entry leaves its bounds and its reports here.
struct DrawnItems {
    Entry_Attached_Table& reports;
    TMXLIST<EOBJDATA>* objects = nullptr;
};

// Draws those items that the pass and DrawFlags ask for. `notes` is the rectangle that articulations and
// expressions keep off, null before the notes are drawn.
void DrawEntryDetails(const LTGRAF& frame, int16_t entry, const EntryPass& pass, const EBOUNDRECT* notes,
                      DrawnItems items);

// ---- the kinds, one by one

void DrawLyrics(const LTGRAF& frame, int16_t entry, const EntryPass& pass, DrawnItems items);

// How an item sees its entry.
enum ForceStemStatus : int32_t { kStemNotForced = 0, kStemForcedUp = 1, kStemForcedDown = 2 };
struct ItemAnchor {
    int32_t entnum = 0;
    int16_t staff = 0, system = 0, measure = 0, layer = 0;
    ODU elapsed;
    OVPU x;                      // of the entry, with the music's left edge
    OVPU notesLeft, notesRight;  // with it too
    OVPU stemX;
    OVPU high, low;  // its highest and lowest note
    OVPU base;       // the staff's reference position
    OVPU middleLine;
    bool stemUp = false;
    ForceStemStatus forced = kStemNotForced;
    OVPU top, bottom;  // of its notes with their stem; those of its outer notes while they aren't drawn
};
ItemAnchor item_anchor(const TENTRY& entry, const EntryPass& pass, const EBOUNDRECT* notes);

// All of an entry. Each keeps off those that stand nearer to the notes, unless it was moved by hand.
void DrawArticulations(const ItemAnchor& anchor, DrawnItems items);
// Where it stands unless it was moved by hand.
EPOINT PlaceOfNoteExpression(const NoteExprAlign& align, const ItemAnchor& anchor);
void DrawNoteExpr(const NoteExprAssign& assignment, int16_t index, const ItemAnchor& anchor,
                  DrawnItems items);
// All chord symbols of an entry, and their fretboards.
void DrawChords(const ItemAnchor& anchor, const EKeySig& key, bool symbols, bool fretboards,
                DrawnItems items);
