#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

// How a score is to be used by a practice program, as its document remembers it.
struct BPX_OPTIONS {
    static constexpr int16_t kNone = -1;

    struct Choices {
        int16_t staffCount = 0;  // as it is stored; `staves` counts
        int16_t soloStaff = kNone, soloInstrument = kNone;
        int16_t reserved3 = 0;
        int16_t hasSolo = 1;  // with an accompaniment; else a full ensemble
        int16_t reserved5 = 0;
        int16_t optionA = 1;            // these two are only handed on
        int16_t includesMusicFile = 0;  // holds for one export
        int16_t optionB = 1;
        int16_t reserved9 = 0;
    };
    static_assert(sizeof(Choices) == 20);

    Choices choices;
    std::vector<int16_t> staves;  // to export; beside a solo those that accompany it
    std::string text;

    bool Load();        // false when the document has none: then they have their first values
    bool Save() const;  // one step of undo; false when the staves can't be stored
};
