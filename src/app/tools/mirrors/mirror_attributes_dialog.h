#pragma once

#include <cstdint>

struct FRAMEATTS;

// Where a mirror stands that the attributes belong to; frame 0: there is none, and no notes can be picked.
struct MirrorPlace {
    int16_t staff = 0, measure = 0;
    uint16_t frame = 0;
};

// What mirrors do to their entries. The attributes change only with OK; lists of notes and beams are stored
// at once, within the caller's Edit.
bool MirrorAttsDlg(FRAMEATTS& attributes, const MirrorPlace& place = {});
