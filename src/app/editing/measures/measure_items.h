#pragma once

#include <cstdint>

#include "app/editing/item_switches.h"

struct MSPEC;
struct TMXMUSICPOINT;
struct TMXREGION;

// What belongs to a measure as a whole: key, metre, width, repeats, tempo changes, breaks and barlines.

// To the measures from the destination on; keys and metres that the region's staves have for themselves too.
// The notes stay as they are stored.
void CopyPartialOthers(const TMXREGION& region, const TMXMUSICPOINT& destination, const MeasureItems& items);
// Key, metre and width can't be cleared.
void DeletePartialOthers(const MeasureItems& items, int16_t measure);
// Repeats, split points and the spacing of all parts. The measure itself stays.
void DeleteMeasureBasedOthers(int16_t measure, bool tempo_too);

// What a new measure takes from its neighbour: key, metres and width. Its composite lists are its own.
MSPEC NeutralMeasure(const MSPEC& model);
// The neighbour as a model. One that is cut short has the metres of a whole measure beside it, and their
// lists.
MSPEC WholeMeasure(int16_t measure);
// The same for the keys and metres of single staves.
void CopyOwnKeysAndMetres(int16_t from, int16_t to);
