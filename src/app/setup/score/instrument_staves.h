#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "app/setup/score/catalogue.h"
#include "engine/score/pitch/transposition.h"

// An instrument with the staves that were made for it.
struct StaffedInstrument {
    TGroupPart part;
    CatalogueInstrument instrument;
    std::vector<int16_t> staves;
};

struct StaffBuilding {
    int16_t slot = 0;  // before which they come; 0: below all others
    bool new_document = true;
    bool named = true;
};

// Gives the current document staves for these instruments, with names, brackets and sounds. Inside the
// caller's Edit; it doesn't lay out. Nothing when a staff can't be added: the person was told, and the caller
// takes all back.
std::optional<std::vector<StaffedInstrument>> SetupWizardAddStaves(const InstrumentCatalogue& catalogue,
                                                                   const std::vector<TGroupPart>& parts,
                                                                   const StaffBuilding& how);

// Of an instrument that sounds so many semitones above what is written: with another key signature, or
// chromatic. None for an interval that the word can't hold.
STAFF_TRANSPOSITION TranspositionOfInstrument(int32_t semitones, bool by_key);
