#include "app/setup/score/title_texts.h"

#include <algorithm>

#include "engine/records/rounding.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/pages/pages.h"
#include "engine/store/caret_commands.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/file_info.h"
#include "engine/text/page_texts.h"
#include "engine/text/stored_texts.h"

namespace {

struct TitleStyle {
    const char* insert;
    int16_t size;  // points
    uint16_t effects;
    HRZALIGN side;
};
constexpr TitleStyle kTitleStyle{"^title()", 26, kFontBold, kAlignCentre},
    kSubtitleStyle{"^sbtitle()", 15, 0, kAlignCentre}, kComposerStyle{"^composer()", 12, 0, kAlignRight},
    kArrangerStyle{"^arranger()", 11, kFontItalic, kAlignRight},
    kLyricistStyle{"^lswriter()", 12, 0, kAlignLeft}, kCopyrightStyle{"^copyright()", 9, 0, kAlignCentre};

constexpr OVPU kBelowTitles = 36, kAboveCopyright = 24;

struct TitleBlock {
    uint16_t id;
    OVPU height;
};

// Its lines are broken where it is wider than its room: the page, or half of it at a side.
TitleBlock make_title_block(const TitleStyle& style, OVPU page_width) {
    const uint16_t id =
        CreateTextBlock(style.insert, {OrvenaFonts[kFontTextBlocks].id, style.size, style.effects});
    const OVPU room = style.side == kAlignCentre ? page_width : page_width / 2 - kStaffSpace;
    NEWTEXTBLOCK layout(id);
    layout.SetJustify(style.side == kAlignCentre  ? kJustifyCentre
                      : style.side == kAlignRight ? kJustifyRight
                                                  : kJustifyLeft);
    layout.SaveNEWTEXTBLOCK(id);
    return {id, BreakLinesToFit(id, room)};
}

void put_on_first_page(const TitleBlock& block, HRZALIGN side, VRTALIGN from, OVPU y) {
    PageTextAssign text;
    text.textBlock = block.id;
    text.firstPage = text.lastPage = 1;
    text.y = saturated<int16_t>(y.value);
    text.SetAlignHorzLeft(side), text.SetAlignHorzRight(side);
    text.SetAlignVert(from);
    text.SavePageTextAssign(1, -1);
}

// It hangs below the music, in the place of the first page's number. The margin grows for one of many lines.
void place_copyright(OVPU page_width) {
    constexpr OVPU kClearOfEdge = kOvpuPerInch / 4;
    const TitleBlock block = make_title_block(kCopyrightStyle, page_width);
    put_on_first_page(block, kAlignCentre, kAlignBottom, -kAboveCopyright - block.height);
    const OVPU needed = scaled(kAboveCopyright + block.height, uPageFormat.pagePercent, 100) + kClearOfEdge;
    for (PageMargins* margins : {&uPageFormat.leftPage, &uPageFormat.rightPage})
        margins->bottom =
            std::max(margins->bottom, int16_t(std::min(needed.value, uPageFormat.pageHeight / 4)));

    PageTextAssign other;
    for (int16_t i = 0; other.LoadPageTextAssign(0, i); ++i) {
        if (other.GetAlignVert() != kAlignBottom || other.firstPage > 1) continue;
        other.firstPage = 2;
        other.SavePageTextAssign(0, i);
    }
}

}  // namespace

OVPU PlaceTitleTexts(const ScoreTexts& texts) {
    SaveFileInfoStrings(texts.title, texts.composer, texts.copyright, texts.subtitle, texts.lyricist,
                        texts.arranger);
    PAGESPEC page;
    page.InitToDefault(1, 1, uPageFormat);
    ERECT margins;
    page.GetMarginRect(margins);
    const OVPU width = margins.right - margins.left;

    // Answers where it ends.
    const auto hang = [width](const std::string& text, const TitleStyle& style, OVPU y) {
        if (text.empty()) return y;
        const TitleBlock block = make_title_block(style, width);
        put_on_first_page(block, style.side, kAlignTop, y);
        return y - block.height;
    };
    const OVPU titles = hang(texts.subtitle, kSubtitleStyle, hang(texts.title, kTitleStyle, 0));
    const OVPU names = titles < 0 ? titles - kBelowTitles : titles;
    const OVPU right = hang(texts.arranger, kArrangerStyle, hang(texts.composer, kComposerStyle, names));
    const OVPU left = hang(texts.lyricist, kLyricistStyle, names);
    if (!texts.copyright.empty()) place_copyright(width);
    return std::min(left, right);
}
