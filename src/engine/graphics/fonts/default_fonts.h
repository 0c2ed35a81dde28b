#pragma once

#include <cstdint>

// The fonts of the current document that the program itself writes in, as numbers of its font table. -1 when
// it has none such, which SetDefaultOrvenaFonts prevents.
int16_t DefaultFont_System();
int16_t DefaultFont_SansSerif();
int16_t DefaultFont_Serif();
int16_t DefaultFont_Dialog_Small();
int16_t DefaultFont_Fretboard();
int16_t DefaultFont_Music();  // a text font with the glyphs of font 0

// The fonts of a new document.
void SetupTamsorFonts();
// Adds what the document lacks of the above, and answers how many fonts that were. Needed when it was read,
// when fonts were removed from it, and when its music font changed.
int SetDefaultOrvenaFonts();
