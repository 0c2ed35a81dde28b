#pragma once

#include <cstdint>

#include "engine/records/region.h"

// A selection grows and shrinks by staves, by measures and by the entries of its staves. One that can't
// shrink any further grows to the other side, and its anchor turns round. False: nothing could be done.

void ExtendUp(TMXREGION& region, int16_t staves);
int16_t ExtendDown(TMXREGION& region, int16_t staves);  // the new end slot
void ContractFromTop(TMXREGION& region);
void ContractFromBottom(TMXREGION& region);

// A measure that is selected in part is completed first, and nothing else happens.
void ExtendLeft(TMXREGION& region, int16_t measures);
void ExtendRight(TMXREGION& region, int16_t measures);
bool ContractFromLeft(TMXREGION& region, int16_t measures);
bool ContractFromRight(TMXREGION& region, int16_t measures);

bool ExtendLeftByOneEntry(TMXREGION& region);
bool ExtendRightByOneEntry(TMXREGION& region);
void ContractFromLeftByOneEntry(TMXREGION& region);
void ContractFromRightByOneEntry(TMXREGION& region);
