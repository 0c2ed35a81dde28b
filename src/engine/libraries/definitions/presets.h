#pragma once

#include <cstdint>
#include <vector>

#include "engine/score/library_asks.h"

// The presets that keys of the keyboard call, as far as they name a definition of a kind.

// One that is nothing but its definition goes when that becomes 0.
void RenumberPresets(int16_t kind, const NewNumber& new_number);

// The first key that calls each definition, by its number, up to `last`; 0 where none does.
std::vector<uint16_t> FirstPresetKeys(int16_t kind, uint16_t last);
void DeletePreset(int16_t kind, uint16_t key);
