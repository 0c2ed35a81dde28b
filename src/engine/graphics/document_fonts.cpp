#include "engine/graphics/document_fonts.h"

#include "engine/graphics/character_set.h"
#include "engine/graphics/font_metrics.h"

// The document's font table isn't read yet: font 0 is our music font, every other one our serif.

const CharacterSet& CharacterSetOf(int16_t font_id) {
    return font_id == kMusicFontID ? CharacterSet::music() : CharacterSet::of(kMacCharacterSets);
}

const CFontMetrics& MetricsOf(const ORVENAFONT& font) {
    const char* family = font.id == kMusicFontID ? platform::kMusicFamily : platform::kSerifFamily;
    return CFontMetrics::of(family, CharacterSetOf(font.id), font.effects);
}
