#include "app/editing/care/font_changes.h"
#include "app/editing/care/text_references.h"
#include "app/editing/care/unused_data.h"
#include "app/editing/measures/tap_tempo_notes.h"
#include "engine/files/asks.h"
#include "engine/libraries/definitions/duplicates.h"
#include "engine/records/measure_data.h"

// What the conversion of older documents asks for.

void DropLostTextReferences() { CheckTextReferences(true, false); }
void DropUnusedFonts() { StripUnusedFonts(); }
void GiveFontsSizes() { FillMissingFontSizes(); }
void AddTapTempoNotes() { CreateDefaultTapTempoStaffNotes(1, kMostMeasures, true); }

void MergeLikeExpressions(int16_t first_text, int16_t first_shape) {
    StripDupLibItems items;
    items.StripDupTextExprs(uint16_t(first_text), false);
    items.StripDupShapeExprs(uint16_t(first_shape), false);
}

void ScaleDocumentFont(int16_t font, int16_t numerator, int16_t denominator) {
    constexpr ORVENAFONT kPlainOfAnySize{1, 0, 0xFF};
    ScaleFont({{font, 0, 0}, kPlainOfAnySize}, true, numerator, denominator);
}
