#include "app/setup/score/catalogue.h"

#include <algorithm>

#include "engine/text/caret_text.h"
#include "engine/text/inserts.h"
#include "engine/utility/texts/texts.h"
#include "engine/utility/texts/unicode.h"
#include "texts/308-sheets.h"

namespace {

const std::string kGroupSection = "GRP:", kInstrumentSection = "INS:", kOrderSection = "ORD:";

CatalogueInstrument::Kind kind_of_staff(std::string_view name) {
    constexpr std::string_view kNames[] = {"", "grand", "organ", "tab", "percussion", "single", "colornotes"};
    return CatalogueInstrument::Kind((std::ranges::find(kNames, name) - kNames) % std::ssize(kNames));
}

std::string without_quotes(std::string text) {
    const bool quoted = text.size() > 1 && text.front() == '"' && text.back() == '"';
    return quoted ? text.substr(1, text.size() - 2) : text;
}

}  // namespace

int16_t GetClefID(std::string_view name) {
    constexpr std::string_view kNames[] = {
        "treble",        "alto",      "tenor",        "bass",      "percussion",   "treble8vb",
        "bass8vb",       "baritone",  "frenchviolin", "cbaritone", "mezzosoprano", "soprano",
        "altpercussion", "treble8va", "bass8va",      "blank",     "tab1",         "tab2"};
    return int16_t((std::ranges::find(kNames, name) - kNames) % std::ssize(kNames));
}

std::string InstrumentCatalogue::read(const std::string& section, const char* key) const {
    return file_.ReadString(section, key).str();
}

std::vector<std::string> InstrumentCatalogue::groups() const {
    std::vector<std::string> names;
    for (const auto& section : file_.ReadSections())
        if (section.str().starts_with(kGroupSection))
            names.push_back(section.str().substr(kGroupSection.size()));
    return names;
}

std::vector<TGroupPart> InstrumentCatalogue::instruments_of(const std::string& group) const {
    constexpr std::string_view kReserved[] = {"Name", "Abbr", "GroupBars", "ExWizDisp"};
    std::vector<TGroupPart> parts;
    for (const auto& key : file_.ReadSection(kGroupSection + group))
        if (!std::ranges::count(kReserved, key.str())) parts.push_back({group, key.str()});
    return parts;
}

CatalogueInstrument InstrumentCatalogue::instrument(const TGroupPart& part) const {
    const std::string section = kInstrumentSection + part.id, other_clef = read(section, "TransClef");
    return {.name = read(section, "Name"),
            .abbreviation = read(section, "Abbr"),
            .kind = kind_of_staff(read(section, "StaffType")),
            .clef = GetClefID(read(section, "Clef")),
            .transposed_clef = other_clef.empty() ? int16_t(-1) : GetClefID(other_clef),
            .transposition = file_.ReadInteger(section, "Transposition", 0),
            .shows_keys = file_.ReadBool(section, "useKeySigs", false),
            .shows_stems = file_.ReadBool(section, "ShowStems", true),
            .patch = int16_t(std::clamp<int32_t>(file_.ReadInteger(section, "Patch", 0), 0, 128 * 129 - 1)),
            .fretted_instrument = without_quotes(read(section, "FretInst")),
            .tab_letters = file_.ReadBool(section, "UseTabLetters", false)};
}

bool InstrumentCatalogue::has_group_bars(const std::string& group) const {
    return file_.ReadBool(kGroupSection + group, "GroupBars", true);
}

int InstrumentCatalogue::rank(const TGroupPart& part) const {
    for (const auto& section : file_.ReadSections()) {
        if (!section.str().starts_with(kOrderSection)) continue;
        const auto order = file_.ReadSection(section);
        return int(std::ranges::find(order, part.id, &Brightplay::CharString::str) - order.begin());
    }
    return 0;
}

int InstrumentCatalogue::count_staves(const std::vector<TGroupPart>& parts) const {
    int staves = 0;
    for (const TGroupPart& part : parts) staves += part.spacer ? 0 : instrument(part).staves();
    return staves;
}

std::string InstrumentCatalogue::as_shown(const std::string& name) const {
    if (file_.ReadBool("CMDS", "AllowAllChars", false)) return name;
    std::string plain;
    for (CaretTextReader piece(name, {}); piece.next();)
        plain += std::string(piece.characters) + to_utf8(GetInsertSign(piece.insert.tag));
    return plain;
}

std::string InstrumentCatalogue::shown_name(const std::string& group) const {
    return as_shown(read(kGroupSection + group, "Name"));
}

std::string InstrumentCatalogue::shown_name(const TGroupPart& part) const {
    if (part.spacer) return HardGetString(kExtraSpaceMark);
    const std::string shown = read(kInstrumentSection + part.id, "DisplayName");
    return as_shown(shown.empty() ? read(kInstrumentSection + part.id, "Name") : shown);
}
