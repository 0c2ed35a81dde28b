#include "app/pictures/attachers.h"

#include <gmock/gmock.h>

#include "engine/graphics/contexts/scaling.h"
#include "engine/records/tags.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "support/drawing.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

TEST(Attachers, ShowAPictureOnThePagesOfItsRange) {
    const struct {
        uint16_t type;
        int16_t first, last;
        std::string pages;
    } cases[] = {{kGraphicOnOnePage, 3, 0, "3"},
                 {kGraphicOnOddPages | kGraphicHidden, 2, 0, "357"},
                 {kGraphicOnEvenPages, 1, 4, "24"},
                 {kGraphicOnEveryPage, 5, 6, "56"}};
    for (const auto& c : cases) {
        const PageAttacher attacher({.displayType = c.type, .firstPage = c.first, .lastPage = c.last});
        std::string pages;
        for (int16_t page = 1; page <= 8; ++page)
            if (attacher.OnPage(page)) pages += char('0' + page);
        EXPECT_EQ(pages, c.pages);
    }
}

TEST(Attachers, PlaceAPictureOnAReducedPage) {
    const support::Drawing drawing(10, 10);
    EPage page;
    const StCurrentEPage current(page);
    page.number = 1;
    page.record.pageWidth = 2000, page.record.pageHeight = 3000, page.record.pagePercent = 50;
    page.record.pageFlags = kPageIsScaled;
    page.record.leftMargin = 100, page.record.topMargin = page.record.rightMargin = -100;
    ERECT margins;
    page.record.GetMarginRect(margins);
    const OVPU left = margins.left / 2, top = margins.top / 2;

    const ERECT stored{40, 0, 248, -80};
    const struct {
        uint16_t left, right;
        ERECT on_paper;
    } cases[] = {
        {kNewGraphicAlignment, 0, {left + 40, top - 80, left + 248, top - 160}},
        {kGraphicFromLeft | kGraphicFromTop, 0, {left + 20, top - 40, left + 124, top - 80}},
        {kNewGraphicAlignment,
         kGraphicFromRight | kGraphicFromMiddle | kGraphicWithinEdges,
         {1832, 1460, 2040, 1380}},
        {kGraphicFromCentre | kGraphicFromBottom | kGraphicWithinEdges, 0, {968, 0, 1072, -40}},
    };
    for (const auto& c : cases) {
        const PageAttacher attacher({.leftAlign = c.left, .rightAlign = c.right});
        const EHRECT device = attacher.RectToDeviceRect(stored),
                     wanted = GState::CurGState.ERECTtoEHRECT(c.on_paper);
        EXPECT_NEAR(device.left.value, wanted.left.value, 1) << &c - cases;
        EXPECT_NEAR(device.top.value, wanted.top.value, 1) << &c - cases;
        EXPECT_NEAR(device.right.value, wanted.right.value, 1) << &c - cases;
        EXPECT_EQ(attacher.DeviceRectToRect(device), stored) << &c - cases;

        const ESCALING own(attacher.percent());
        const ERECT drawn = attacher.RectToEMURect(stored);
        EXPECT_EQ(scaled(drawn.right, attacher.GetPercent(), 10000), c.on_paper.right) << &c - cases;
        EXPECT_EQ(scaled(drawn.bottom, attacher.GetPercent(), 10000), c.on_paper.bottom) << &c - cases;
    }
}

TEST(Attachers, FollowTheirMeasure) {
    const support::Score score("4/4 C | |\ntreble: 1c5 | 1d5");
    EPage page;
    ASSERT_TRUE(support::draw_page(page, 1, 50, "attachers"));
    const StCurrentEPage current(page);
    IMTRACKER cell;
    ASSERT_GE(find_imt(1, 2, &cell), 0);
    const auto attacher = MakeAttacher({.kind = kMeasureGraphicTag, .cmper = 1, .measure = 2}, {});
    EXPECT_EQ(attacher->GetPercent(), cell.staffScale);
    EXPECT_NEAR(attacher->GetPageRef().x.value, to_ovpu(cell.bounds.left).value, 1);
    EXPECT_NEAR(attacher->GetPageRef().y.value, to_ovpu(cell.bounds.top).value, 1);
    EXPECT_EQ(MeasureAttacher(1, 9).GetPercent(), 10000);
}

}  // namespace
