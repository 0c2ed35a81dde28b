#pragma once

#include <cstdint>
#include <functional>

// ---- engine/libraries

// Answers the number that a use of a definition is to have.
using NewNumber = std::function<uint16_t(uint16_t number)>;

// Passes each use of a definition of this kind, named by its tag, through the function: in the score, in all
// parts, in presets and in the options. A use that gets number 0 is removed, unless it is that of a font.
void RenumberUses(int16_t kind, const NewNumber& new_number, bool in_shapes = true);
