#pragma once

#include <cstdint>

#include "engine/records/units.h"

struct PAGEFORMAT;

// How far the names of these staves and their groups stand out left of a system, at its own scale.
OVPU ReachOfNames(uint16_t list, bool abbreviated);

// Indents the format's systems so far that the names of these staves and their groups stay clear of the
// paper's edge. A system keeps at least half of the page, however long they are.
void IndentSystemsForNames(PAGEFORMAT& format, uint16_t list);

// Where names ask systems to begin, from the left margin.
struct NameIndents {
    int16_t first = INT16_MIN, others = INT16_MIN;  // without names
};

// Made before names or their size change, it knows which of the score's systems names have moved in.
class NameRoom {
public:
    NameRoom();
    // These move out again as far as the names allow now. Any that begins too far left for them moves in.
    void follow() const;

private:
    NameIndents before_;
};
