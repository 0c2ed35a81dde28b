#include <gmock/gmock.h>

#include "engine/store/document_store.h"
#include "engine/store/parts/part_definition.h"
#include "engine/text/measure_texts.h"
#include "engine/text/page_texts.h"

namespace {

class TextPlaces : public testing::Test {
protected:
    TextPlaces() {
        DeleteAllDocumentRecords();
        for (const uint16_t part : {0, 1}) KCPartDefinition().SavePartDefinition(part);
    }
    StCurrentDocument document_{1};
};

TEST_F(TextPlaces, OnPagesAreFoundCountedAndDeleted) {
    PageTextAssign odd{.textBlock = 1, .x = 10, .firstPage = 3, .rightX = 20};
    odd.SetAssignOddEven(kOnOddPages);
    EXPECT_EQ(odd.SavePageTextAssign(0, -1), 0);
    EXPECT_EQ(PageTextAssign{.textBlock = 2}.SavePageTextAssign(0, -1), 1);
    EXPECT_EQ(PageTextAssign{.textBlock = 3}.SavePageTextAssign(7, -1), 0);

    std::string found;
    PageTextAssign text;
    uint16_t page = 0;
    for (int16_t index = -1; text.SweepPageTextAssign(page, index);)
        found +=
            std::to_string(page) + ':' + std::to_string(index) + '=' + std::to_string(text.textBlock) + ' ';
    EXPECT_EQ(found, "0:0=1 0:1=2 7:0=3 ");

    std::string pages;
    for (int16_t n = 1; n < 9; ++n) pages += odd.IsOnPage(n) ? 'x' : '.';
    EXPECT_EQ(pages, "..x.x.x.");
    int16_t x, y;
    odd.GetPosition(x, y, true);
    EXPECT_EQ(x, 10);
    odd.SetIndRightPagePos(true);
    odd.GetPosition(x, y, true);
    EXPECT_EQ(x, 20);

    PageTextAssign::Delete(0, 0);
    int16_t count;
    EXPECT_TRUE(text.LoadPageTextAssign(0, 0, &count));
    EXPECT_EQ(text.textBlock, 2);
    EXPECT_EQ(count, 1);
    EXPECT_FALSE(text.LoadPageTextAssign(0, 1));
}

TEST_F(TextPlaces, InMeasuresAreDeletedByTime) {
    for (const int16_t horz : {-1, 512, 1024, 1536})
        MeasTextAssign{.horz = horz}.SaveMeasTextAssign(1, 2, -1);
    EXPECT_TRUE(MeasTextAssign::Delete(1, 2, 0, 1024));
    EXPECT_FALSE(MeasTextAssign::Delete(1, 2, 0, 1024));
    int16_t count;
    MeasTextAssign text;
    EXPECT_TRUE(text.LoadMeasTextAssign(1, 2, 0, &count));
    EXPECT_EQ(count, 1);
    EXPECT_EQ(text.horz, 1536);
}

// A part has its own place and its own mind about hiding a text; which text it is, it shares.
TEST_F(TextPlaces, BelongToAPartWhereItChangedThem) {
    PageTextAssign on_page{.textBlock = 1, .x = 10};
    MeasTextAssign in_measure{.textBlock = 1, .horz = 10};
    on_page.SavePageTextAssign(0, -1);
    in_measure.SaveMeasTextAssign(1, 1, -1);
    {
        const StCurrentPart part(1);
        on_page.x = in_measure.horz = 30;
        on_page.textBlock = in_measure.textBlock = 5;
        on_page.SavePageTextAssign(0, 0);
        in_measure.SaveMeasTextAssign(1, 1, 0);
        EXPECT_EQ(PageTextAssign::GetLinkState(0, 0), kPartlyLinked);
        EXPECT_EQ(MeasTextAssign::GetLinkState(1, 1, 0), kPartlyLinked);
    }
    const auto shown = [](int16_t part) {
        const StCurrentPart scope(part);
        PageTextAssign p;
        p.LoadPageTextAssign(0, 0);
        MeasTextAssign m;
        m.LoadMeasTextAssign(1, 1, 0);
        return std::vector<int>{p.x, p.IsPostIt(), p.textBlock, m.horz, m.IsPostIt(), m.textBlock};
    };
    EXPECT_THAT(shown(0), testing::ElementsAre(10, 0, 5, 10, 0, 5));
    EXPECT_THAT(shown(1), testing::ElementsAre(30, 0, 5, 30, 0, 5));

    on_page.LoadPageTextAssign(0, 0);
    on_page.SetPostIt(true);
    on_page.SavePageTextAssign(0, 0);
    EXPECT_THAT(shown(1), testing::ElementsAre(30, 1, 5, 30, 0, 5));
    PageTextAssign::SetLinkState(kLinked, 0, 0, kLinkPositions);
    MeasTextAssign::SetLinkState(kLinked, 1, 1, 0, kLinkHiddenFlags);
    EXPECT_THAT(shown(1), testing::ElementsAre(10, 1, 5, 30, 0, 5));
}

}  // namespace
