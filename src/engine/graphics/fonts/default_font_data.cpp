#include "engine/graphics/fonts/default_font_data.h"

#include <strings.h>

#include <optional>
#include <tuple>

#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_annotation.h"
#include "engine/records/rounding.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10108-fonts-of-new-documents.h"
#include "texts/304-messages.h"

namespace {

auto metrics_of_document() {
    return std::tie(FLGUP_HADJ, FLGDN_HADJ, FLG2UP_HADJ, FLG2DN_HADJ, FLG16UP_HADJ, FLG16DN_HADJ,
                    FLGSTUP_HADJ, FLGSTDN_HADJ, FLGUP_VADJ, FLGDN_VADJ, FLG2UP_VADJ, FLG2DN_VADJ,
                    FLG16UP_VADJ, FLG16DN_VADJ, FLGSTUP_VADJ, FLGSTDN_VADJ, FLGUP, FLGDN, FLG2UP, FLG2DN,
                    FLG16UP, FLG16DN, FLGSTUP, FLGSTDN, DROP8thREST, DROP16thREST, DROP32ndREST, DROP64thREST,
                    DROP128thREST, uFLAGSEPAR, uFLAGEXTRA, RestWidthAdjust, DblWholeVertAdjust, DefStemLift,
                    uACCIADD, uDOTOFFSET, uDotUpFlagOffset, uDotFirstOffset);
}

// In the same order.
template <class Metrics>
auto metrics_in(Metrics& m) {
    const auto each = [](auto& array) {
        return std::apply([](auto&... item) { return std::tie(item...); }, array);
    };
    return std::tuple_cat(
        each(m.flagHorz), each(m.flagVert), each(m.flagCharacters), each(m.restDrops),
        std::tie(m.flagSeparation, m.flagExtra, m.restWidthAdjust, m.doubleWholeVertAdjust, m.stemLift,
                 m.accidentalAdd, m.dotOffset, m.dotUpFlagOffset, m.dotFirstOffset));
}

// clang-format off
constexpr MusicFontMetrics kSonataMetrics{
    {1696, 0, 1696, 0, 1696, 0, 0, 0}, {5376, -5376, 1536, -1536, 5376, -5655, 0, 0}, 19, 5,
    {106, 74, 251, 240, 107, 75, 0, 0}, {12, -12, -12, -36, -60}, 19, -24, 128, 4, 12, 4, 12};
constexpr MusicFontMetrics kBorvaneMetrics{
    {}, {1536, -1536, 1536, -1536, 1536, -1536, 1536, -1536}, 24, 0,
    {106, 74, 75, 239, 114, 82, 115, 83}, {0, 0, 0, -24, -48}, 0, 0, 128, 4, 12, 4, 12};
constexpr MusicFontMetrics kEngravedMetrics{
    {}, {1536, -1536, 1920, -2176, 1216, -1280, 0, 0}, 20, 6,
    {106, 74, 75, 239, 114, 82, 0, 0}, {0, 0, 0, -24, -48}, 0, 0, 256, 0, 8, 0, 8};
constexpr MusicFontMetrics kHandwrittenMetrics{
    {}, {1536, -1536, 1536, -1536, 1536, -1536, 1536, -1536}, 24, 2,
    {106, 74, 251, 239, 114, 82, 252, 240}, {0, 0, 0, -24, -48}, 19, -24, 128, 0, 12, 4, 8};
// clang-format on

struct KnownMusicFont {
    std::string name;
    const MusicFontMetrics& metrics;
    const CLEFDEF* clefs;
};

std::optional<KnownMusicFont> known_music_font(const std::string& name) {
    const KnownMusicFont known[] = {
        {"Sonata", kSonataMetrics, SonataStdClefChart},
        {"Borvane", kBorvaneMetrics, StdClefChart},
        {"GravureFontSet", kBorvaneMetrics, StdClefChart},
        {HardGetString(kPrintedFont), kEngravedMetrics, StdClefChart},
        {HardGetString(kHandwrittenFont), kHandwrittenMetrics, StdClefChart},
    };
    for (const KnownMusicFont& font : known)
        if (!strcasecmp(font.name.c_str(), name.c_str())) return font;
    return {};
}

constexpr int kSlotsOfMusicFont[] = {0,  1,  2,  3,  5,  18, 19, 20, 21, 22, 23,
                                     24, 25, 26, 27, 29, 34, 35, 36, 37, 38};

}  // namespace

void DEFAULT_FONT_DATA::LoadDefaultFontData() {
    fonts = OrvenaFonts;
    clefs = ClefChart;
    metrics_in(metrics) = metrics_of_document();
}

void DEFAULT_FONT_DATA::SaveDefaultFontData() const {
    OrvenaFonts = fonts;
    ClefChart = clefs;
    metrics_of_document() = metrics_in(metrics);
}

void DEFAULT_FONT_DATA::SetDefaultMusicFont(const ORVENAFONT& font) {
    const std::string name = GetOrvenaFontName(font.id);
    EFONTINFO info;
    if (GetOrvenaFontInfo(font.id, info)) SetOrvenaFontInfo(kMusicFontID, name, info);
    SetDefaultOrvenaFonts();

    const std::optional<KnownMusicFont> known = known_music_font(name);
    if (known) metrics = known->metrics;
    if (fonts[kFontClefs].id == kMusicFontID)
        for (size_t i = 0; i < clefs.size(); ++i)
            clefs[i].baselineOffset = known ? known->clefs[i].baselineOffset : int16_t(0);
    const int16_t old_size = fonts[kFontMusic].size;
    for (const int slot : kSlotsOfMusicFont) {
        ORVENAFONT& sign = fonts[size_t(slot)];
        const bool has_own_size = sign.id == kMusicFontID && sign.size > 0 && old_size > 0;
        const int32_t size = has_own_size ? scaled(sign.size, font.size, old_size) : font.size;
        sign = {kMusicFontID, usable_font_size(size), font.effects};
    }
    ValidateFontAnnotation();
}

void ValidateFontAnnotation() {
    const std::string name = GetOrvenaFontName(OrvenaFonts[kFontMusic].id);
    if (!font_annotations().GetFontAnnotation(name))
        TmxMessageBox(nullptr, kExclamationSign, kUnknownFontShapes, name);
}
