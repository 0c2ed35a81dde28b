#pragma once

#include <cstdint>

#include "engine/store/tables/keys.h"

// Until release 6 a document had eight clefs among its options, and eight more in a list.
inline constexpr int16_t kFirstOldClefTag = 42, kLastOldClefTag = 49;

struct OldClef {
    int16_t middle_c;
    int16_t reserved;
    uint16_t character;
    int16_t position;
    int16_t shift;         // of the character, in half line spaces
    uint16_t uses_shifts;  // in the first one, for all of them
};
static_assert(sizeof(OldClef) == kOtherSize);

// Clefs keep their shift only where the document, or the library, uses it. They come in the order of their
// tags.
class OldClefShifts {
public:
    void convert(int16_t tag, OldClef& clef);

private:
    bool uses_shifts_ = false;
};
