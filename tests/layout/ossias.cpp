#include "engine/score/attached/ossias.h"

#include <gmock/gmock.h>

#include "engine/records/tags.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/store/tables/others.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

class Ossias : public testing::Test {
protected:
    // A page ossia of the same measure twice, both at 50 %, as `change` leaves their records.
    template <class Change>
    ERECT drawn_with(Change change) {
        const support::Score score("4/4 C |\ntreble: 4c5~ 4~c5 2e5 | 1d5\npage-ossia 500 -1000 50 1 1 1 1");
        OssiaMusic first, second;
        LoadOther(kOssiaMusicTag, 1, 0, &first), LoadOther(kOssiaMusicTag, 1, 1, &second);
        change(first, second);
        SaveOther(kOssiaMusicTag, 1, 0, &first), SaveOther(kOssiaMusicTag, 1, 1, &second);
        EPage page;
        support::draw_page(page, 1, 100, "ossia");
        EXPECT_EQ(page.cells[0].entries.count(), 3);
        EXPECT_EQ(page.spanning.list<Tie_Object>().count(), 1);
        EXPECT_LT(page.cells[0].entries[0].bounds.right - page.cells[0].cell.bounds.left, OFIX(OVPU(100)));
        const EBOUNDRECT& ink = page.items.list<Page_Att_Ossia_Object>()[0].bounds;
        ERECT margins;
        page.record.GetMarginRect(margins);
        return {to_ovpu(ink.left) - margins.left, to_ovpu(ink.top) - margins.top,
                to_ovpu(ink.right) - margins.left, to_ovpu(ink.bottom) - margins.top};
    }
};

TEST_F(Ossias, LandWhereTheirRecordsSayWhateverTheyShow) {
    constexpr uint16_t kOnlyLines = kOssiaHidesClef | kOssiaHidesKey | kOssiaHidesMetre;
    const ERECT whole = drawn_with([](auto&, auto&) {});
    EXPECT_NEAR(whole.right.value, 500 + 600 - 24, 3);
    EXPECT_LT(whole.left, 450);

    for (const int16_t percent : {int16_t(25), int16_t(100), int16_t(0), int16_t(-7)}) {
        const ERECT bare = drawn_with([=](OssiaMusic& first, OssiaMusic& second) {
            first.percent = percent;
            first.flags = second.flags = kOnlyLines;
            first.staff = 9, second.measure = 9;
            DeleteOthersMultiple(kOssiaHeaderTag, 1);
        });
        EXPECT_NEAR(bare.left.value, 500, 3) << percent;
        EXPECT_NEAR(bare.top.value, -1000, 3) << percent;
        EXPECT_NEAR(bare.bottom.value, -1000 - 180 - 48, 3) << percent;
    }
}

}  // namespace
