#pragma once

#include <cstdint>
#include <span>
#include <vector>

class EKeySig;

// The pitch codes of MIDI keys that were struck together, the lowest first. Chromatic ones are spelled by the
// other keys of the chord, the program's mode and the key.
std::vector<int16_t> TranslateMIDINotes(std::span<const int16_t> key_numbers, const EKeySig& key);
