#pragma once

#include <cstdint>

// The font to take so that letters stay the same when a text in one font gets another one: of its family,
// with the character set of the old one. Music and symbols are what stands at their codes. `add` gives the
// document such a font; without it the old one stays where there is none.
int16_t font_with_same_letters(int16_t wanted, int16_t now, bool add);
