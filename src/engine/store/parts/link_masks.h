#pragma once

#include "engine/records/links.h"
#include "engine/store/tables/keys.h"

// What linked parts have set themselves in a record that they share with the score (Parts::kLinked). The
// record's mask says it: with a bit that is 1 the part keeps its own, with a 0 it shows the score's. In the
// score, and for other kinds of records, there are no masks.
//
// Records with fields and several incis have an easier way: linked_fields.h.

// False, and zeros, when the part has set nothing.
bool LoadOtherMask(const eOtherKey& key, OtherOut mask);
bool LoadDetailMask(const eDetailKey& key, DetailOut mask);
// Changes nothing that the part shows, but which changes of the score it follows from now on, and whether its
// own go to the score.
bool SaveOtherMask(const eOtherKey& key, OtherIn mask);
bool SaveDetailMask(const eDetailKey& key, DetailIn mask);

// kLinked when the current part's mask is as the pattern, leaving out the bits to ignore, kUnlinked when it
// is the opposite; in the score, over all linked parts. A part that has set nothing is linked.
LINK_STATE GetOtherLinkState(const eOtherKey& key, OtherIn pattern, OtherIn ignore);
LINK_STATE GetDetailLinkState(const eDetailKey& key, DetailIn pattern, DetailIn ignore);
// Makes the mask of the current part, in the score those of all linked parts, what is given, but for the bits
// to ignore.
void SetOtherLinkState(const eOtherKey& key, OtherIn mask, OtherIn ignore);
void SetDetailLinkState(const eDetailKey& key, DetailIn mask, DetailIn ignore);
