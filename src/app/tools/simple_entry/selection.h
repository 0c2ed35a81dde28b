#pragma once

#include <cstdint>

#include "engine/records/units.h"

struct TENTRY;

// Simple entry selects at most one entry of the current layer: its rest, or some of its notes. Which, is in
// TENTRY::selEntNum and selNotes; where it stands, is here. Selected notes are drawn in a colour of their
// own, so each change has the music drawn anew.

inline int16_t gSimpleSelInst = 0, gSimpleSelMeas = 0;  // 0: none
// The entry where the selected note begins, which may be in several pieces (typed_pieces.h). 0: it wasn't
// just typed.
inline int32_t gSimpleSelStart = 0;

struct SimpleSelection {
    int32_t entnum = 0;
    uint32_t notes = 0;
    int16_t staff = 0, measure = 0;
    int32_t start = 0;

    static SimpleSelection Current();
    void MakeCurrent() const;
    bool IsComplete() const { return entnum && notes && staff && measure; }
    // Whether the entry still stands there, in any layer, and has those notes.
    bool StillHolds() const;
};

// What was selected before the selection was cleared.
inline SimpleSelection gLastSimpleSelection;

bool HasSimpleSelection();

inline constexpr int16_t kAllNotes = -1;

// The note with this index, all notes, or the rest.
void SetEntrySelection(TENTRY& entry, int16_t note, int16_t staff, int16_t measure);
enum SelectionEnd { kForgetSelection, kKeepAsLast };  // kept, its staff and measure stay the selection's
void SimpleClearSelection(SelectionEnd end);
// Forgets selections that no longer hold, after the document was changed from elsewhere.
void ValidateSimpleSelection();

// Sets tabMode for the staff at that place.
void SetTabModeFrom(int16_t staff, int16_t measure, ODU position = 0);

// The first entry in the current layer whose notes begin there, at or behind the place, which becomes its
// own.
bool FindNextNoteEntry(int16_t staff, int16_t& measure, ODU& position);
