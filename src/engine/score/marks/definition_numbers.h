#pragma once

#include <cstdint>

// A definition is a numbered thing that others name: an articulation, a shape, a font. Its kind is its tag.

// ---- The records that stand under its number. What they name, a text or a shape, is left alone, and so are
// its uses.
bool DeleteDefinitionRecords(int16_t kind, uint16_t number);  // whether there were any
void CopyDefinitionRecords(int16_t kind, uint16_t from, uint16_t to);
bool MoveDefinitionRecords(int16_t kind, uint16_t from, uint16_t to);  // false when there is none

// ---- With their uses: the score shows and plays the same as before.
void SwapDefinitions(int16_t kind, uint16_t a, uint16_t b);
// Those behind a deleted one move down, as far as the next number that is free.
void CloseDefinitionGap(int16_t kind, uint16_t deleted);
