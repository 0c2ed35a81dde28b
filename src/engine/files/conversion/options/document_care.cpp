#include "engine/files/asks.h"
#include "engine/files/conversion/options/care_steps.h"
#include "engine/score/marks/default_line_styles.h"

void CheckTextReferences_TmxR9(Conversion&) { DropLostTextReferences(); }

void StripUnusedFonts_TmxR32(Conversion&) {
    const StUnpackedOptions options;
    DropUnusedFonts();
}

// Glissandi, slides in tablature and bends became lines with a style.
void AddSmartShapeLineStyles_TmxR5(Conversion&) {
    const StUnpackedOptions options;
    MakeDefaultSSLineStyles();
}
void AddBendCurveLineStyle_TmxR8(Conversion&) {
    const StUnpackedOptions options;
    MakeDefaultBendCurveLineStyle();
}

// A font without a size had that of the music.
void GiveFontsSizes_TmxR6(Conversion&) {
    const StUnpackedOptions options;
    GiveFontsSizes();
}

void NoteTextEncoding_TmxR7(Conversion& document) {
    const TEXT_ENCODING encoding = GetTextEncodingForOldFile(document.header, true);
    if (document.header) document.header->SetTextEncoding(encoding);
}
