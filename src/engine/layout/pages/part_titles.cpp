#include "engine/layout/pages/part_titles.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "engine/layout/passes/attached_texts.h"
#include "engine/records/rounding.h"
#include "engine/score/pages/pages.h"
#include "engine/text/page_texts.h"
#include "engine/text/stored_texts.h"

namespace {

struct HangingTitle {
    PageTextAssign text;
    uint16_t page;
    int16_t index;
    OVPU from_margin;
};

// From the top down.
std::vector<HangingTitle> titles_above(OVPU music, const ERECT& margins, const ERECT& paper) {
    std::vector<HangingTitle> titles;
    ForEachPageText(1, [&](const PageTextAssign& text, uint16_t page, int16_t index) {
        const OVPU y = GetPageTextBlockRefPt(text, margins, paper, true).y + OVPU(text.y) - margins.top;
        if (text.GetAlignVert() == kAlignTop && y > music) titles.push_back({text, page, index, y});
    });
    std::ranges::stable_sort(titles, std::greater(), &HangingTitle::from_margin);
    return titles;
}

}  // namespace

OVPU FitTitlesToPart(const PAGEFORMAT& format, OVPU below_titles) {
    PAGESPEC page;
    page.InitToDefault(1, 1, format);
    ERECT margins, paper;
    page.GetMarginRect(margins);
    page.GetPageRect(paper);

    OVPU grown;        // by all lines so far
    OVPU grown_above;  // without those that begin at the same height
    OVPU height = OVPU::max();
    for (HangingTitle& title : titles_above(below_titles, margins, paper)) {
        if (title.from_margin < height) height = title.from_margin, grown_above = grown;
        const uint16_t block = title.text.textBlock;
        const OVPU before = BreakLinesToFit(block, OVPU::max());
        grown = std::max(grown, grown_above + BreakLinesToFit(block, margins.right - margins.left) - before);
        if (grown_above == 0) continue;
        title.text.y = saturated<int16_t>(title.text.y - grown_above.value);
        title.text.SavePageTextAssign(title.page, title.index);
    }
    return below_titles - grown;
}
