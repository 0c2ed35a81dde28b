#pragma once

#include "app/shell/item_messages.h"

struct SELECTIONS;

// A chord symbol and its fretboard have a handle each in SelectTable(): the tag is kChordTag, inci the chord
// of the entry, data[0] one of these, data[1] and data[2] staff and measure. Whoever shows chords for editing
// puts them there.
enum ChordHandleKind : int16_t { kChordSymbolHandle = 1, kSecondChordSymbolHandle = 2, kFretboardHandle = 3 };

// Null when it has none.
SELECTIONS* GetAssociatedFretboardHandle(const SELECTIONS& chord);
SELECTIONS* GetAssociatedChordHandle(const SELECTIONS& fretboard);

// Moves the selected chord symbols and fretboards, and their handles. Needs an open edit.
void AlterChordSelect(EHPOINT dots);

// Each drag is an undoable step.
class ChordDragHelper : public TmxDragHelper {
public:
    bool StartDrag(EHPOINT) override { return true; }
    bool EndDrag(EHPOINT start, EHPOINT end, bool moved) override;
};

// Shows the fretboards of all chords, or none. Chord symbols make room for them. Needs an open edit.
void ToggleGlobalShowFretboards();
