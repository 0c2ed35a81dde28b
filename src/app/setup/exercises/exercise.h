#pragma once

#include <cstdint>
#include <string>

#include "app/setup/exercises/tree_items.h"

// An exercise that was chosen, with what a person makes of it.
struct KCExercise {
    // Of patterns of articulation; see articulation_tiles.h.
    static constexpr int kFirstTupletPattern = 10;

    KCExercise() = default;
    // In C major or A minor, without articulations.
    explicit KCExercise(const KCExerciseTreeItem& item);

    std::string name;          // of its file
    std::string display_name;  // with those of its groups before it
    uint16_t key = 0;
    int articulation = 0;
    bool minor = false, tuplet = false;
    bool takes_articulations = true;
};

// "B flat major"; empty for a key that isn't one of the thirty common ones.
std::string NameOfExerciseKey(uint16_t key);
