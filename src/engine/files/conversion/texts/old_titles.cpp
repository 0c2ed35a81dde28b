#include <string>

#include "engine/files/conversion/texts/old_text_blocks.h"
#include "engine/files/conversion/texts/text_steps.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/store/caret_commands.h"
#include "engine/store/options/option_places.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/text/caret_text.h"
#include "engine/text/page_texts.h"
#include "engine/text/stored_texts.h"

namespace {

constexpr int16_t kTitleTag = 253, kTitleTextTag = 254;

struct OldTitle {
    int16_t x, y;
    uint16_t font;  // its number, above it its size
    uint16_t effects;
    int16_t page_offset;
    uint16_t flags;

    enum Flag : uint16_t {
        kFromTop = 0x0080,
        kOnEvenPages = 0x1000,
        kOnOddPages = 0x2000,
        kNotOnFirstPage = 0x4000,
    };
    enum Insert { kPageNumber = 0, kDate = 1, kTime = 2, kNoInsert = 3 };

    JUSTIFY justification() const { return JUSTIFY(get_field<0, 2>(flags)); }
    Insert insert() const { return Insert(get_field<2, 2>(flags)); }
    ORVENAFONT its_font() const {
        return {int16_t(get_field<0, 8>(font)), int16_t(get_field<8, 8>(font)), effects};
    }
};
static_assert(sizeof(OldTitle) == 12);

// What a "#" in the title stood for.
std::string insert_of(const OldTitle& title) {
    constexpr CaretCode kInserts[] = {kCaretPageNumber, kCaretDate, kCaretTime};
    TEXTSTYLE_LISTELEM element;
    element.insert = {.dateFormat = uDATEFORM, .withSeconds = NEEDSECS, .pageOffset = title.page_offset};
    return GetCaret(kInserts[title.insert()], element, true);
}

std::string text_of(const OldTitle& title, uint16_t page, int16_t inci) {
    constexpr int kRecords = 4, kLongest = 48;
    const std::string letters =
        LoadStringFromOthers(kTitleTextTag, page, saturated<int16_t>(inci * kRecords)).substr(0, kLongest);
    std::string text = WithoutCommands(letters, title.its_font().id);
    if (title.insert() == OldTitle::kNoInsert) return text;
    if (const size_t at = find_pound(text, title.its_font().id); at != text.npos)
        text.replace(at, 1, insert_of(title));
    return text;
}

OldPageText place_of(const OldTitle& title, uint16_t page) {
    OldPageText place;
    place.x = title.x;
    place.firstPage = place.lastPage = int16_t(page);
    PageTextAssign flags;
    const auto align = HRZALIGN(title.justification() == kJustifyFull ? kJustifyLeft : title.justification());
    flags.SetAlignHorzLeft(align);
    flags.SetAlignHorzRight(align);

    const TextHeights heights = GetFontAscentDescent(title.its_font(), GetOldPagePercent(page));
    const bool from_top = (title.flags & OldTitle::kFromTop) != 0;
    place.y = saturated<int16_t>(from_top ? heights.ascent - title.y : title.y - heights.descent);
    if (!from_top) flags.SetAlignVert(kAlignBottom);

    if (page == 0) {
        place.firstPage = title.flags & OldTitle::kNotOnFirstPage ? 2 : 1;
        place.lastPage = 0;
        flags.SetAssignOddEven(title.flags & OldTitle::kOnOddPages    ? kOnOddPages
                               : title.flags & OldTitle::kOnEvenPages ? kOnEvenPages
                                                                      : kOnEveryPage);
    }
    place.flags = flags.flags;
    return place;
}

}  // namespace

void ConvertTitlesToTextBlocks(Conversion&) {
    option_places::load(option_places::word(19, 4), NEEDSECS);
    option_places::load(option_places::word(19, 5), uDATEFORM);
    for (eOtherKey key; key.SweepOthers(kTitleTag);) {
        OldTitle title;
        LoadOther(key, &title);
        const std::string text = text_of(title, key.cmper, key.inci);
        if (text.empty()) continue;
        OldPageText place = place_of(title, key.cmper);
        place.textBlock = CreateOldTextBlock(title.its_font(), text, title.justification());
        if (place.textBlock) CreateOther(kPageTextTag, key.cmper, &place);
    }
    SweepDeleteOthers(kTitleTag);
    SweepDeleteOthers(kTitleTextTag);
}
