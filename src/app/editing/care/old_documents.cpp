#include "app/editing/care/font_changes.h"
#include "app/editing/care/text_references.h"
#include "app/editing/care/unused_data.h"
#include "engine/files/asks.h"

// What the conversion of older documents asks for.

void DropLostTextReferences() { CheckTextReferences(true, false); }
void DropUnusedFonts() { StripUnusedFonts(); }
void GiveFontsSizes() { FillMissingFontSizes(); }

void ScaleDocumentFont(int16_t font, int16_t numerator, int16_t denominator) {
    constexpr ORVENAFONT kPlainOfAnySize{1, 0, 0xFF};
    ScaleFont({{font, 0, 0}, kPlainOfAnySize}, true, numerator, denominator);
}
