#pragma once

#include <cstdint>

#include "engine/score/entries/tie_alterations.h"

class ENTREPORT;

// How the ties of a chord divide.
struct TieChordRules {
    int16_t rule;  // TieChordRule
    bool opposingSeconds;

    static TieChordRules of_document();
};

// Over or under: the way of the tie that starts or ends at a note, named by its index. `other` is the entry
// at the tie's other end, if it is known.
TIEDIR ResolveTieDirection(int16_t note, TieSide side, const ENTREPORT& entry, const ENTREPORT* other,
                           const TIESPEC& alteration, TieChordRules rules = TieChordRules::of_document());
