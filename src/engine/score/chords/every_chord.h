#pragma once

#include "engine/score/marks/chords.h"
#include "engine/store/tables/keys.h"

// Lets `change` see each chord symbol of the document, and stores those that it has changed.
template <class Change>
void change_every_chord(Change change) {
    for (eDetailKey key; ChordAssign::Sweep(key);) {
        ChordAssign stored;
        if (!stored.LoadChordAssign(key)) continue;
        ChordAssign chord = stored;
        change(chord);
        if (chord != stored) chord.SaveChordAssign(key);
    }
}

template <class Test>
bool any_chord(Test test) {
    ChordAssign chord;
    for (eDetailKey key; ChordAssign::Sweep(key);)
        if (chord.LoadChordAssign(key) && test(chord)) return true;
    return false;
}
