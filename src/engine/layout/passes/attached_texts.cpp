#include "engine/layout/passes/attached_texts.h"

#include <algorithm>

#include "engine/graphics/contexts/gstate.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/text/aligned_text.h"
#include "engine/text/measure_texts.h"
#include "engine/text/page_texts.h"

namespace {

constexpr uint16_t kOnSeveralPages = 0;  // the number that such texts stand under

struct PlacedText {
    uint16_t block;
    EPOINT at;
    HRZALIGN horizontal;
    VRTALIGN vertical;
    ECOLOR_ITEM color;
    bool isNote;
    int16_t page;
};

void PrintTextBlock(const PlacedText& placed) {
    if (placed.isNote && !GState::CurGState.IsScreen()) return;
    ALIGNED_TEXT_BLOCK text;
    text.m_Environ.pageNumber = placed.page;
    if (text.LoadAlignedTextBlock(placed.block, placed.at.x, placed.at.y, placed.horizontal, placed.vertical,
                                  kFontTextBlocks, GetOrvenaItemColor(placed.color, placed.isNote)))
        text.Draw();
}

// Its range counts pages as all parts know them.
bool shows_on_page(PageTextAssign text, int16_t page) {
    text.firstPage = PAGESPEC::AdjustPageNumForCoverPages(text.firstPage, true, false);
    if (text.lastPage) text.lastPage = PAGESPEC::AdjustPageNumForCoverPages(text.lastPage, true, false);
    return text.IsOnPage(page);
}

void ProcessPageBasedTextBlock(EPage& page, const PageTextAssign& text, uint16_t record, int16_t index) {
    const bool right_page = page.number % 2 != 0;
    Page_Att_Text_Object report{int16_t(record)};
    report.item = index;
    report = Reported(report, DLOBJ_PAGE_TEXT, kObjectTextBlock, [&] {
        PrintTextBlock({text.textBlock, GetPageTextPlace(text, page), GetPageTextAlignment(text, right_page),
                        text.GetAlignVert(), ECI_PAGE_TEXT, text.IsPostIt(), page.number});
    });
    if (!IsEmpty(report.bounds)) page.items.AddItem(report);
}

}  // namespace

EPOINT GetPageTextBlockRefPt(const PageTextAssign& text, const ERECT& margins, const ERECT& paper,
                             bool right_page) {
    const ERECT& across = text.IsHorzEdgeAligned() ? paper : margins;
    const ERECT& down = text.IsVertEdgeAligned() ? paper : margins;
    const HRZALIGN horizontal = GetPageTextAlignment(text, right_page);
    const VRTALIGN vertical = text.GetAlignVert();
    return {horizontal == kAlignLeft    ? across.left
            : horizontal == kAlignRight ? across.right
                                        : (across.left + across.right) / 2,
            vertical == kAlignTop      ? down.top
            : vertical == kAlignBottom ? down.bottom
                                       : (down.top + down.bottom) / 2};
}

HRZALIGN GetPageTextAlignment(const PageTextAssign& text, bool right_page) {
    return right_page && text.IndRightPagePos() ? text.GetAlignHorzRight() : text.GetAlignHorzLeft();
}

EPOINT GetPageTextPlace(const PageTextAssign& text, const EPage& page) {
    const bool right_page = page.number % 2 != 0;
    ERECT paper, margins;
    page.record.GetPageRect(paper);
    page.record.GetMarginRect(margins);
    const EPOINT from = GetPageTextBlockRefPt(text, margins, paper, right_page);
    int16_t x = 0, y = 0;
    text.GetPosition(x, y, right_page);
    return {from.x + OVPU(x), from.y + OVPU(y)};
}

// A time before the measure's start is a distance.
EPOINT GetMeasureTextPlace(const CellPass& cell, const MeasTextAssign& text) {
    return {cell.x_of(std::max(ODU(text.horz), ODU())) + std::min(OVPU(text.horz), OVPU()),
            cell.reference + OVPU(text.vert)};
}

void ForEachPageText(int16_t page, const std::function<void(const PageTextAssign&, uint16_t, int16_t)>& use) {
    PageTextAssign text;
    for (int16_t i = 0; text.LoadPageTextAssign(kOnSeveralPages, i); ++i)
        if (shows_on_page(text, page)) use(text, kOnSeveralPages, i);
    const auto own = uint16_t(PAGESPEC::AdjustPageNumForCoverPages(page, false, false));
    for (int16_t i = 0; text.LoadPageTextAssign(own, i); ++i) use(text, own, i);
}

void DrawPageTexts(EPage& page) {
    ForEachPageText(page.number, [&](const PageTextAssign& text, uint16_t record, int16_t index) {
        ProcessPageBasedTextBlock(page, text, record, index);
    });
}

void DrawMeasureTexts(const CellPass& cell) {
    if (!(cell.pass.record.flags2 & kHasMeasureText)) return;
    const int16_t page = cell.system.page ? cell.system.page->number : int16_t(0);
    MeasTextAssign text;
    for (int16_t i = 0; text.LoadMeasTextAssign(cell.staff, cell.pass.measure, i); ++i) {
        const ODU time = std::max(ODU(text.horz), ODU());
        if (!cell.shows(time)) continue;
        Meas_Att_Text_Object report;
        report.item = i;
        cell.file(Reported(report, DLOBJ_MEASURE_TEXT, kObjectTextBlock, [&] {
            PrintTextBlock({text.textBlock, GetMeasureTextPlace(cell, text), text.GetAlignHorz(),
                            text.GetAlignVert(), ECI_MEASURE_TEXT, text.IsPostIt(), page});
        }));
    }
}
