#include "engine/text/font_menu.h"

#include <algorithm>

#include "engine/graphics/fonts/character_set.h"
#include "engine/utility/texts/local_forms.h"
#include "platform/drawing/fonts.h"
#include "platform/windows/menus.h"

namespace {

bool is_symbols(const DOC_FONT_INFO& font) {
    return CharacterSet::of(font.record.character_set).names_glyphs();
}

// Symbols stand among the Roman fonts.
uint16_t letters_of(const DOC_FONT_INFO& font) {
    return is_symbols(font) ? kMacCharacterSets : font.record.character_set;
}

bool font_stands_before(const DOC_FONT_INFO& a, const DOC_FONT_INFO& b) {
    return letters_of(a) != letters_of(b) ? letters_of(a) < letters_of(b) : HardTextOrder(a.name, b.name) < 0;
}

const std::vector<DOC_FONT_INFO>& fonts_of_machine() {
    static const std::vector<DOC_FONT_INFO> fonts = [] {
        std::vector<DOC_FONT_INFO> all;
        for (const std::string& name : platform::font_families())
            all.push_back({name, EFONTINFO::GetOSFontInfo(name)});
        std::ranges::sort(all, font_stands_before);
        return all;
    }();
    return fonts;
}

}  // namespace

DOC_FONT_MENU::DOC_FONT_MENU(bool machine_only) : items_(fonts_of_machine()) {
    if (machine_only) return;
    const int last = int16_t(HighestOrvenaFontCmper());  // -1 without fonts
    for (int id = 0; id <= last; ++id) AddDocFont(int16_t(id));
}

void DOC_FONT_MENU::AddDocFont(int16_t id) {
    DOC_FONT_INFO font{GetOrvenaFontName(id), {}, id};
    if (!GetOrvenaFontInfo(id, font.record)) return;
    font.installed = platform::has_font_family(font.name);
    if (id == kMusicFontID) {
        items_.insert(items_.begin(), font);
        return;
    }
    const auto sorted = items_.begin() + (!items_.empty() && items_.front().id == kMusicFontID);
    const auto place = std::lower_bound(sorted, items_.end(), font, font_stands_before);
    if (place != items_.end() && !font_stands_before(font, *place))
        place->id = id;
    else
        items_.insert(place, font);
}

int16_t DOC_FONT_MENU::GetMenuItemNum(int16_t font) const {
    const auto item = std::ranges::find(items_, font, &DOC_FONT_INFO::id);
    return font < 0 || item == items_.end() ? int16_t(-1) : int16_t(item - items_.begin() + 1);
}

int16_t DOC_FONT_MENU::AddFontToDoc(int16_t item) {
    if (item < 1 || size_t(item) > items_.size()) return 0;
    DOC_FONT_INFO& font = items_[size_t(item - 1)];
    if (font.id == DOC_FONT_INFO::kNotInDocument) font.id = AddOrvenaFont(font.name, 1, font.record);
    return std::max<int16_t>(font.id, 0);
}

void DOC_FONT_MENU::fill(platform::Menu& menu, int16_t checked_font, bool samples) const {
    menu.items.clear();
    for (const DOC_FONT_INFO& font : items_) {
        const bool sample = samples && font.installed && !is_symbols(font);
        menu.items.push_back({.text = font.name,
                              .checked = checked_font >= 0 && font.id == checked_font,
                              .italic = !font.installed,
                              .family = sample ? font.name : ""});
    }
}
