#pragma once

#include <cstdint>
#include <string_view>

#include "engine/utility/texts/texts.h"

constexpr int32_t kCharacterInNoFont = text_id(10109, 5);
// What tells a person that a character can't be stored: that, or kCharacterNotStored when another font has
// it.
int32_t AboutMissingCharacter(std::string_view character);
