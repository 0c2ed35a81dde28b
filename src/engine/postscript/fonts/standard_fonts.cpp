#include "engine/postscript/fonts/standard_fonts.h"

#include <algorithm>
#include <utility>

#include "engine/records/fonts.h"
#include "platform/drawing/fonts.h"

namespace {

struct StandardFamily {
    std::string_view family, plain, bold, italic, bold_italic;
};
constexpr StandardFamily kFamilies[] = {
    {"Courier", "Courier", "Courier-Bold", "Courier-Oblique", "Courier-BoldOblique"},
    {"Helvetica", "Helvetica", "Helvetica-Bold", "Helvetica-Oblique", "Helvetica-BoldOblique"},
    {"Helvetica Narrow", "Helvetica-Narrow", "Helvetica-Narrow-Bold", "Helvetica-Narrow-Oblique",
     "Helvetica-Narrow-BoldOblique"},
    {"Times", "Times-Roman", "Times-Bold", "Times-Italic", "Times-BoldItalic"},
    {"Avant Garde", "AvantGarde-Book", "AvantGarde-Demi", "AvantGarde-BookOblique", "AvantGarde-DemiOblique"},
    {"Bookman", "Bookman-Light", "Bookman-Demi", "Bookman-LightItalic", "Bookman-DemiItalic"},
    {"New Century Schoolbook", "NewCenturySchlbk-Roman", "NewCenturySchlbk-Bold", "NewCenturySchlbk-Italic",
     "NewCenturySchlbk-BoldItalic"},
    {"Palatino", "Palatino-Roman", "Palatino-Bold", "Palatino-Italic", "Palatino-BoldItalic"},
    {"Symbol", "Symbol", "Symbol", "Symbol", "Symbol"},
    {"Zapf Chancery", "ZapfChancery-MediumItalic", "ZapfChancery-MediumItalic", "ZapfChancery-MediumItalic",
     "ZapfChancery-MediumItalic"},
    {"Zapf Dingbats", "ZapfDingbats", "ZapfDingbats", "ZapfDingbats", "ZapfDingbats"},
};

constexpr std::pair<uint8_t, uint8_t> kInSymbol[] = {
    {176, 165}, {173, 185}, {183, 83},  {185, 112}, {182, 182}, {198, 68},  {189, 87},
    {197, 187}, {195, 214}, {186, 242}, {181, 109}, {178, 163}, {179, 179}, {214, 184},
    {161, 176}, {177, 177}, {184, 80},  {240, 240}, {215, 224},
};

}  // namespace

bool KCAdobe35::IsElement(std::string_view name) {
    return std::ranges::any_of(kFamilies, [name](const StandardFamily& f) {
        return name == f.plain || name == f.bold || name == f.italic || name == f.bold_italic;
    });
}

std::string_view KCAdobe35::NameOf(std::string_view family, uint16_t effects) {
    const auto* found = std::ranges::find(kFamilies, family, &StandardFamily::family);
    if (found == std::end(kFamilies)) return {};
    if (effects & kFontBold) return effects & kFontItalic ? found->bold_italic : found->bold;
    return effects & kFontItalic ? found->italic : found->plain;
}

std::optional<uint8_t> CodeInSymbol(uint8_t mac_roman) {
    const auto* found = std::ranges::find(kInSymbol, mac_roman, &std::pair<uint8_t, uint8_t>::first);
    if (found == std::end(kInSymbol)) return std::nullopt;
    return found->second;
}

int32_t GetAvailFontDataTypes(std::string_view family) {
    if (!platform::has_font_family(family)) return 0;
    const platform::Font font(family, 1);
    // Any font can be written as one, from its outlines if need be.
    return kHasType1 + (KCAdobe35::IsElement(font.postscript_name()) ? kPrintersHaveIt : 0) +
           (font.table("glyf").empty() ? 0 : kIsTrueType);
}
