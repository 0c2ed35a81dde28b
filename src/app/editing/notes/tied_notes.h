#pragma once

struct ENTACTION;
struct TMXREGION;

// Before a region is transposed: the notes outside of it that are tied to its own go along, however far the
// ties lead. Originals that are kept stay tied as they were.
void TransposeTiedNotes(const TMXREGION& region, const ENTACTION& action);
