#include "app/settings/choosers/title_box.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "app/dialogs/items/items.h"
#include "engine/containers/list.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/interface_text.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/score/marks/metatools.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/text/font_menu.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/unicode.h"
#include "platform/controls/list.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/windows/look.h"

namespace {

ORVENAFONT GetTitleFont(int16_t tag, uint16_t number) {
    if (tag == kTextExpressionTag) return OrvenaFonts[kFontExpressions];
    return tag == kTextRepeatTextTag ? TextRepeatDef(int16_t(number)).GetOrvenaFont() : ORVENAFONT();
}

std::string in_small_letters(std::string_view text) {
    std::string small(text);
    for (char& letter : small) letter = char(std::tolower(uint8_t(letter)));
    return small;
}

// Some fonts of signs claim to hold letters.
bool can_write_its_name(const DOC_FONT_INFO& font) {
    const std::string name = in_small_letters(font.name);
    for (const char* part : {"symbol", "dingbat", "d050000l"})
        if (name.find(part) != std::string::npos) return false;
    return !CharacterSet::of(font.record.character_set).names_glyphs();
}

}  // namespace

TitleBox::TitleBox(EDLG dialog, int16_t item, int16_t tag, int32_t selected, uint16_t first, int16_t style)
    : list_(*item_as<platform::ListControl>(dialog, item)),
      shows_keys_(style == kTextRepeatDefinitionTag),
      row_height_(int(std::ceil(platform::window_font().size() * 1.8))) {
    if (tag == kFontTag)
        list_fonts(selected);
    else
        list_records(tag, first);
    list_.set_row_height(row_height_);
    for (const TITLE_LIST_ELEM& entry : entries_) list_.insert(list_.count(), entry.title);
    list_.paint_row = std::bind_front(&TitleBox::paint_row, this);
    TitleSelectIndex(CmperToIndex(selected));
}

void TitleBox::list_fonts(int32_t selected) {
    for (const DOC_FONT_MENU menu; const DOC_FONT_INFO& font : menu.items()) {
        const bool letters = font.installed && can_write_its_name(font);
        entries_.push_back({font.id >= 0 ? font.id : kFirstMachineFont + int32_t(entries_.size()), font.name,
                            letters ? font.name : "", uint16_t(font.installed ? 0 : kFontItalic)});
    }
    // Fonts of one name can share a row.
    if (selected == kNone || CmperToIndex(selected) >= 0) return;
    const auto same =
        std::ranges::find(entries_, GetOrvenaFontName(int16_t(selected)), &TITLE_LIST_ELEM::title);
    if (same != entries_.end()) same->number = selected;
}

void TitleBox::list_records(int16_t tag, uint16_t first) {
    TMXLIST<uint16_t> numbers;
    BuildOtherCmperList(tag, first, 0xFFFF, numbers);
    for (const uint16_t number : numbers) {
        const ORVENAFONT font = GetTitleFont(tag, number);
        entries_.push_back({number, FromDocumentText(LoadStringFromOthers(tag, number, 0), font.id),
                            GetOrvenaFontName(font.id), font.effects});
    }
}

void TitleBox::paint_row(platform::Canvas& canvas, const platform::Rect& row, int index,
                         bool selected) const {
    constexpr double kMargin = 6;
    const TITLE_LIST_ELEM& entry = entries_[size_t(index)];
    const platform::Font& usual = platform::window_font();
    const platform::Font font(entry.family.empty() ? usual.family() : entry.family, usual.size() * 1.1,
                              entry.face & (kFontBold | kFontItalic));
    const platform::Color color = selected ? platform::look().on_accent : platform::look().text;
    canvas.text(font, to_utf16(entry.title), {row.left + kMargin, row.bottom - row.height() * 0.3}, color);
    if (const uint16_t key = shows_keys_ ? METAREPEAT::SearchForMetaTool(int16_t(entry.number)) : 0)
        TSL_DrawText(canvas, std::string{'(', char(key), ')'},
                     {row.left, row.top, row.right - kMargin, row.bottom}, kTextRight, kTextHalfway,
                     kTextWhole, color);
}

int32_t TitleBox::selected() const {
    const std::vector<int> rows = list_.selection();
    return rows.empty() ? kNone : IndexToCmper(rows.front());
}

int TitleBox::CmperToIndex(int32_t number) const {
    const auto entry = std::ranges::find(entries_, number, &TITLE_LIST_ELEM::number);
    return entry == entries_.end() ? -1 : int(entry - entries_.begin());
}

int32_t TitleBox::IndexToCmper(int index) const {
    return list_.has(index) ? entries_[size_t(index)].number : kNone;
}

std::string TitleBox::GetTitleString(int32_t number) const { return list_.row_text(CmperToIndex(number)); }

int TitleBox::IndexAt(platform::Point place) const {
    const platform::Rect frame = list_.bounds(), rows = list_.rows_area();
    const double border = (frame.height() - rows.height()) / 2;
    const platform::Point within{place.x - frame.left - border, place.y - frame.top - border};
    const int index = list_.top_row() + int(within.y / row_height_);
    return rows.contains(within) && list_.has(index) ? index : -1;
}

void TitleBox::TitleSelectIndex(int index) {
    if (!list_.has(index)) return;
    list_.select(index, true);
    const int top = list_.top_row(), end = list_.end_row();
    if (index < top || index >= end) list_.set_top_row(std::max(index - (end - top) / 2, 0));
    list_.reveal(index);
}

void TitleBox::SearchSelect(std::string_view text, int start) {
    if (!list_.has(start)) return;
    const std::string wanted = in_small_letters(text);
    const auto first_that = [&](auto fits) {
        return int(
            std::find_if(entries_.begin() + start, entries_.end(),
                         [&](const TITLE_LIST_ELEM& entry) { return fits(in_small_letters(entry.title)); }) -
            entries_.begin());
    };
    int index = first_that([&](const std::string& title) { return title.starts_with(wanted); });
    if (!list_.has(index))
        index = first_that([&](const std::string& title) { return HardTextOrder(title, wanted) >= 0; });
    TitleSelectIndex(std::min(index, list_.count() - 1));
}

void TitleBox::SelectNone() { list_.select_none(); }

int16_t TitleBox::AddFontName(int32_t number) const {
    return number < kFirstMachineFont ? int16_t(number) : AddOrvenaFontName(GetTitleString(number), 1);
}
