#pragma once

#include "engine/score/entries/tuplets.h"

// The settings of simple entry. They outlive the program.

inline bool gUseSimpleEntryCarat = true;
inline bool gSimpleAutoAddMeasures = true;      // going past the last measure adds one
inline bool gSimpleFillWithRests = true;        // a measure that is left unfinished
inline bool gSimpleLaunchLayerMidMeas = false;  // hidden rests lead up to a note behind a layer's end
inline bool sECheckExtraNotes = true;           // what would overfill a measure is refused
inline bool gSimpleSelectOnEntry = true;        // what the mouse enters stays selected,
inline bool gSimpleSelectTabOnEntry = true;     // also on tablature
inline bool gSimpleUseMIDI = true;              // pitches come from the MIDI keyboard
inline bool playNoteOnEntry = true;

// With the caret, new entries are always selected.
inline bool GetSelectSimpleOnEntry(bool tablature) {
    return gUseSimpleEntryCarat || (tablature ? gSimpleSelectTabOnEntry : gSimpleSelectOnEntry);
}

// It looks as the document's tuplets do. A duration of 0 stands for that of the entry on which it starts.
TUPLETDEF GetDefaultSimpleTuplet();
void SetDefaultSimpleTuplet(const TUPLETDEF& tuplet);
