#include "engine/files/conversion/options/option_steps.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/records/rounding.h"
#include "engine/records/stem_connection.h"
#include "engine/records/units.h"
#include "engine/store/options/option_places.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"

namespace {

constexpr int16_t kStemConnectionTag = 54;
constexpr int kConnectionsThen = 32;
constexpr int kFixPerOvpu = 64;

struct OldStemConnection {
    uint8_t font, reserved;
    uint16_t character;
    int16_t up_stem_vert, down_stem_vert;
    int16_t up_stem_horz;  // from the right of a filled notehead
    int16_t down_stem_horz;
};
static_assert(sizeof(OldStemConnection) == sizeof(STEMCONNECT));

int32_t character_width(ORVENAFONT font, uint16_t character) {
    const float points = MetricsOf(font).GetCharWidth(character, font.size);
    return rounded(points * float(kOvpuPerPoint.value * kFixPerOvpu));
}

}  // namespace

// Lengths were in OVPU. Up-stems count from the right of the note's own head now.
void ConvertStemConnections_TmxR35(Conversion&) {
    const int32_t symbol = option_places::word(20, 1).load().value_or(StdMusicSymbols[kSymbolQuarterHead]);
    const int32_t filled_head = character_width(OrvenaFonts[kFontNoteheads], uint16_t(symbol));
    const auto to_fix = [](int32_t ovpu, int32_t more = 0) {
        return saturated<int16_t>(ovpu * kFixPerOvpu + more);
    };
    for (int16_t i = 0; i < kConnectionsThen; ++i) {
        OldStemConnection old;
        if (!LoadOther(kStemConnectionTag, kOptionsCmper, i, &old)) continue;
        ORVENAFONT font = OrvenaFonts[kFontMusic];
        font.id = old.font;
        const STEMCONNECT connection{
            old.font,
            int16_t(old.character),
            to_fix(old.up_stem_vert),
            to_fix(old.down_stem_vert),
            to_fix(old.up_stem_horz, filled_head - character_width(font, old.character)),
            to_fix(old.down_stem_horz),
        };
        SaveOther(kStemConnectionTag, kOptionsCmper, i, &connection);
    }
}
