#include "engine/score/measures/measure_numbers.h"

#include <gmock/gmock.h>

#include <cstring>

#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff.h"
#include "support/score_text.h"

namespace {

using support::Score;

MeasNumbRegion region(int start, int end, const char* prefix = "") {
    MeasNumbRegion region = MeasNumbRegion::new_region();
    region.startMeas = int16_t(start);
    region.endMeas = int16_t(end);
    std::strcpy(region.prefix, prefix);
    return region;
}
MeasNumbRegion letters(int start, int end) {
    MeasNumbRegion letters = region(start, end);
    letters.options = 0;
    letters.firstChar = 'A';
    letters.base = 26;
    return letters;
}

TEST(MeasureNumbers, EachTextIsReadBackAsItsMeasure) {
    const Score score("4/4 C");
    struct Case {
        std::vector<MeasNumbRegion> regions;
        int measure;
        const char* text;
    };
    const Case kCases[] = {
        {{}, 7, "#7"},
        {{region(1, kToTheEnd)}, 7, "7"},
        {{region(2, kToTheEnd)}, 2, "1"},
        {{region(2, kToTheEnd)}, 1, "#1"},
        {{region(1, 51), region(51, 81)}, 51, "#51"},  // 1 is measure 1
        {{region(1, 51), region(51, 81)}, 12, "12"},
        {{region(1, 51), region(51, 81, "II. ")}, 52, "II. 2"},
        {{letters(1, kToTheEnd)}, 26, "Z"},
        {{letters(1, kToTheEnd)}, 27, "AA"},
        {{letters(1, kToTheEnd)}, 703, "AAA"},
    };
    for (const Case& c : kCases) {
        MeasNumbRegionListEditor list;
        while (list.GetCount()) list.Remove(0);
        for (const MeasNumbRegion& region : c.regions) list.Insert(list.GetCount(), region);
        list.SaveMeasNumbRegionList();
        EXPECT_EQ(MeasureNumberToMeasureStr(int16_t(c.measure), true), c.text);
        EXPECT_EQ(MeasureStrToMeasureNumber(c.text, true), c.measure) << c.text;
        for (int16_t measure = 1; measure < 100; ++measure)
            EXPECT_EQ(MeasureStrToMeasureNumber(MeasureNumberToMeasureStr(measure, true), true), measure);
    }
    EXPECT_EQ(MeasureStrToMeasureNumber(" aa", true), 27);
    EXPECT_EQ(MeasureStrToMeasureNumber("iv", true), 256);
    EXPECT_EQ(MeasureStrToMeasureNumber("12", true), 12);
    EXPECT_EQ(MeasureStrToMeasureNumber("!", true), 0);
}

TEST(MeasureNumbers, RegionsFollowTheirMeasures) {
    const Score score("4/4 C | | | | |");
    MeasNumbRegionListEditor list;
    list.Insert(0, region(1, 3));
    list.Insert(1, region(3, kToTheEnd));
    list.SaveMeasNumbRegionList();
    const auto starts = [] {
        std::vector<int> starts;
        MeasNumbRegion region;
        for (int16_t i = 0; region.LoadMeasNumbRegion(i); ++i) starts.push_back(region.startMeas);
        return starts;
    };
    MSPEC().InsertMSPEC(2);
    EXPECT_THAT(starts(), testing::ElementsAre(1, 4));
    MSPEC::Delete(1);
    MSPEC::Delete(1);
    EXPECT_THAT(starts(), testing::ElementsAre(1, 2));
    MSPEC::Delete(1);
    EXPECT_THAT(starts(), testing::ElementsAre(1)) << "an empty region goes";

    SetPickup(1024);
    MSPEC().InsertMSPEC(1);
    EXPECT_THAT(starts(), testing::ElementsAre(2)) << "a pickup has no number";
    EXPECT_EQ(MeasureNumberToMeasureStr(2, true), "1");
    SetPickup(0);
    EXPECT_THAT(starts(), testing::ElementsAre(1));
}

TEST(MeasureNumbers, ShowWhereRegionStaffAndPlaceAllowIt) {
    const Score score("4/4 C | | | | | | |\ntreble:\ntreble:\nbass:");
    MeasNumbRegion numbers = region(1, kToTheEnd);
    const auto shown = [&](int16_t staff, int16_t measure, bool starts_system = false, int16_t page = 1) {
        return numbers.QueryShowMeasureNumberHere(0, staff, measure, false, starts_system, MSPEC(measure),
                                                  STAFFSPEC(staff), false, page);
    };
    EXPECT_FALSE(shown(1, 4));
    EXPECT_TRUE(shown(1, 4, true));
    EXPECT_FALSE(shown(1, 4, true, 0)) << "scroll view has no systems";
    EXPECT_FALSE(shown(1, 1, true)) << "nobody needs to be told";
    EXPECT_FALSE(shown(2, 4, true));
    numbers.interval = 5;
    EXPECT_TRUE(shown(1, 5, false, 0));
    numbers.view = 3;
    EXPECT_TRUE(shown(1, 5));
    EXPECT_FALSE(shown(2, 5));
    EXPECT_TRUE(shown(3, 5));

    MeasNumbIndivPos place;
    set_field<0, 2>(place.flags, kNumberForced);
    place.SaveMeasNumbIndivPosForRegion(2, 3, numbers.regionID);
    set_field<0, 2>(place.flags, kNumberHidden);
    place.SaveMeasNumbIndivPosForRegion(3, 5, numbers.regionID);
    EXPECT_TRUE(shown(2, 3));
    EXPECT_FALSE(shown(1, 3));
    EXPECT_FALSE(shown(3, 5));
    EXPECT_TRUE(MeasNumbIndivPos::Delete(2, 3, numbers.regionID));
    EXPECT_FALSE(MSPEC(3).flags1 & kHasNumberPositions);
    EXPECT_TRUE(MSPEC(5).flags1 & kHasNumberPositions);

    STAFFSPEC top(1);
    top.staffOptions |= kStaffIsHidden;
    top.SaveStaffSpec(1);
    EXPECT_TRUE(shown(2, 5)) << "the first one that shows";
}

}  // namespace
