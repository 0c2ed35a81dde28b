#pragma once

#include <cstdint>

#include "engine/libraries/definitions/pass_status.h"

// Removes the definitions that a library or a paste brought although the document had their like. Uses go to
// the one with the lowest number, and the numbers behind close up.
//
//     const int16_t first = ARTICULATION::GetNewArticCmper();
//     ... read articulations ...
//     StripDupLibItems().StripDupArtics(first, false);
//
// Only numbers from `first_new` on are removed, and none behind a free number is looked at. A pass that is
// stopped has changed nothing.
struct StripDupLibItems {
    struct Counts {
        int32_t examined = 0, removed = 0;
    };

    PassStatus* status = nullptr;
    bool share_texts = true;  // copies with the originals; else the texts of copies go with them
    Counts articulations, fretted_instruments, shapes, shape_expressions, line_styles, text_expressions,
        text_repeats;

    // A key that calls a copy calls the one that stays. Where that has a key already, the copy's is freed;
    // with `keep_own_keys` such a copy stays.
    OD_STAT StripDupTextExprs(uint16_t first_new, bool keep_own_keys);
    OD_STAT StripDupShapeExprs(uint16_t first_new, bool keep_own_keys);
    OD_STAT StripDupTextRepeats(uint16_t first_new, bool keep_own_keys);
    OD_STAT StripDupArtics(uint16_t first_new, bool keep_own_keys);
    // Among all of the document.
    OD_STAT StripDuplicateLibElements(bool keep_own_keys, bool of_texts, bool of_shapes,
                                      bool of_articulations);

    // Two new ones that are alike both stay.
    OD_STAT StripDupShapes(uint16_t first_new);
    OD_STAT StripDupSmartLineStyles(uint16_t first_new);
    static void StripDupExecShapes(uint16_t first_new);

    // With the fretted instruments; the fretboards of a copy join those of the suffix that stays. The
    // carriers are the numbers under which the fretboards of chords without a suffix came, 0 for none. From a
    // library they are suffixes, which are deleted, and no chord uses the new fretboards yet.
    void StripDupChordSuffixes(uint16_t first_suffix, uint16_t first_instrument, uint16_t capital_carrier,
                               uint16_t lower_case_carrier, bool from_library);
};
