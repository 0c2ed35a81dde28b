#pragma once

#include <cstdint>

#include "engine/records/units.h"

class EKeySig;
struct ChordAssign;
struct ChordKeys;

// Bits of the document's gFretboardOptions.
enum FretboardOption : uint16_t {
    kFretboardOfExactChord = 0x0001,  // is tried first
    kFretboardByBass = 0x0002,
    kFretboardWithoutBass = 0x0004,
    kFretboardsEverywhere = 0x0008,  // else only where a chord has a record for one
};

// Whether the chord of an entry shows one.
bool HasFretboard(int32_t entry, int16_t index);
// At its entry and baseline: a diagram, or characters of a font of fretboards.
void fingerboard(const ChordAssign& chord, const EKeySig& key, OVPU x, OVPU y);

// The stored characters that show the fretboard which is nearest to these keys; -1 when there are none.
int32_t GetFingerboardID(const ChordKeys& chord, uint16_t options, const EKeySig& key);
