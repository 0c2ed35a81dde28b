#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/records/fonts.h"

class TEXT_STYLE_MASK;

// Names of effects count from 1, which is "plain"; from 2 on they follow the bits of ORVENAFONT::effects.
inline constexpr int kPlainToken = 1, kFirstEffectToken = 2, kEffectTokens = 9;
// As commands in texts have it; empty where a bit has no meaning.
std::string_view GetEFXToken(int token);
// As the user reads it.
std::string GetEFXName(int token);

// For dialogs: "Liberation Serif 12 Bold Italic".
std::string BuildFontEfxString(uint16_t effects);
std::string BuildFontSizeString(int16_t size, uint16_t effects);
std::string GetOrvenaFontDescription(const ORVENAFONT& font, bool with_size = true, bool with_effects = true);
// The same for a selection. `same` tells what is the same all over it; for the rest stands that it's mixed.
std::string GetOrvenaFontDescription(const ORVENAFONT& font, const TEXT_STYLE_MASK& same);
