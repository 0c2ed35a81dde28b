#pragma once

#include <cstdint>
#include <string_view>

#include "engine/utility/texts/texts.h"

// What tells a person that a character can't be stored: that, or kCharacterNotStored when another font has
// it.
int32_t AboutMissingCharacter(std::string_view character);
