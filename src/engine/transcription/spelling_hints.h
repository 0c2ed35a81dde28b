#pragma once

#include <cstdint>
#include <span>

#include "engine/records/units.h"

class EKeySig;
class LTGRAF;

// Chooses between sharps and flats for a measure whose notes hold MIDI keys (engine/score/pitch/spelling.h).
// A key is spelled the same all through the measure, until the letter that it took comes unaltered. Looks at
// the entries from `first` to before `end` that start from `from` to `to`.
void harmas(LTGRAF& frame, int16_t first, int16_t end, ODU from, ODU to, const EKeySig& key);

// The KeyMapFlag bits of the MIDI keys from 0 up.
void hchsetup(std::span<uint32_t> table, const EKeySig& key);

// The same sounds, spelled afresh in another key, or in the same one.
void RespellFrame(LTGRAF& frame, const EKeySig& old_key, const EKeySig& new_key);
