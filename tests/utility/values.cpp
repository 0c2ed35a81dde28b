#include <gmock/gmock.h>

#include <set>

#include "engine/containers/search.h"
#include "engine/utility/bit_vector.h"
#include "engine/utility/owned_list.h"
#include "engine/utility/queue.h"
#include "engine/utility/texts/date.h"
#include "engine/utility/texts/musical_position.h"
#include "engine/utility/texts/numbers.h"

namespace {

TEST(Dates, AreCheckedAndWritten) {
    struct {
        int month, day, year;
        const char* text;  // null: no date
    } const cases[] = {
        {1, 5, 85, "01/05/1985"}, {2, 29, 2000, "02/29/2000"},  {2, 29, 1900, nullptr},
        {2, 29, 2023, nullptr},   {12, 31, 9999, "12/31/9999"}, {4, 31, 2001, nullptr},
        {13, 1, 2001, nullptr},   {1, 1, 500, nullptr},         {1, 0, 2001, nullptr},
        {-1, 1, 2001, nullptr},   {0, 1, 2001, nullptr},        {0, 0, 0, "00/00/0000"},
    };
    for (const auto& c : cases) {
        Brightplay::DateStr date(3, 3, 1999);
        EXPECT_EQ(date.SetDate(c.month, c.day, c.year), c.text != nullptr)
            << c.month << '/' << c.day << '/' << c.year;
        EXPECT_EQ(date.text(), c.text ? c.text : "00/00/0000");
    }
}

TEST(Numbers, RandomOnesReachBothBoundsAndNoFurther) {
    std::set<int> seen;
    for (int i = 0; i < 2000; ++i) seen.insert(erandom(3, -2));
    EXPECT_EQ(seen, (std::set<int>{-2, -1, 0, 1, 2, 3}));
    for (int i = 0; i < 2000; ++i) EXPECT_EQ(erandom(32767, 32767), 32767);
}

TEST(Numbers, SquareRoots) {
    for (uint32_t root = 0; root < 65536; ++root) {
        ASSERT_EQ(eisqrt(root * root), root);
        ASSERT_EQ(eisqrt(root * root + 2 * root), root);
    }
}

TEST(Numbers, HeightsAlongALine) {
    EXPECT_EQ(slopevert(0, 5, 0, 7, 100), 7);
    EXPECT_EQ(slopevert(2, 1, 0, 0, 1), 1);
    EXPECT_EQ(slopevert(2, -1, 0, 0, 1), -1);
    EXPECT_EQ(slopevertOFIX(240, 24, 64, 640, 64 + 24 * 64), 640 + 154);
}

TEST(Numbers, RangesInTexts) {
    const char* text = "p. 4 - 9, 12 3-7-";
    const std::pair<int, int> expected[] = {{4, 9}, {12, 12}, {3, 7}, {0, 0}};
    for (const auto& range : expected) {
        int16_t first, last;
        text = GetRangeFromString(text, first, last);
        EXPECT_TRUE(range == std::pair(int(first), int(last))) << first << " to " << last;
    }
    EXPECT_EQ(*text, '\0');
}

TEST(Numbers, MusicalPositions) {
    struct {
        const char* text;
        int measure, offset;
    } const cases[] = {{"5", 5, 0},   {"5|2", 5, 1024}, {"5|2|100", 5, 1124},
                       {"0|3", 0, 0}, {"5|x", 5, 77},   {"", 3, 0}};
    for (const auto& c : cases) {
        int16_t measure = 3;
        ODU offset = 77;
        StringToMeasureAndOdu(c.text, measure, offset);
        EXPECT_EQ(measure, c.measure) << c.text;
        EXPECT_EQ(offset, c.offset) << c.text;
    }
}

TEST(Search, FindsTheElementOrItsPlace) {
    const int sorted[] = {1, 3, 7};
    for (const auto& [key, index, is_there] :
         {std::tuple(5, 2, false), {7, 2, true}, {0, 0, false}, {9, 3, false}}) {
        bool found;
        EXPECT_EQ(BinaryGTESearch(
                      key, sorted, 3, [](const int* a, const int* b) { return *a - *b; }, &found),
                  index);
        EXPECT_EQ(found, is_there);
    }
}

TEST(BitVector, GrowsAndTradesWordsWithRecords) {
    BitVector bits(20, true);
    bits.Resize(40, false);
    uint16_t words[4] = {9, 9, 9, 9};
    bits.PackToArray(words);
    EXPECT_THAT(words, testing::ElementsAre(0xFFFF, 0x000F, 0, 0));
    bits -= 3;
    bits += 39;
    bits += 40;
    EXPECT_TRUE(bits == 39 && !(bits == 3) && !bits[40] && !bits[-1]);
    EXPECT_FALSE(bits.AnyBitSet(38, 20, true));
    EXPECT_TRUE(bits.AnyBitSet(100, 20, true));
    EXPECT_FALSE(bits.AnyBitSet(100, 40, false));
    const uint16_t two[] = {1, 2};
    bits.SetFromArray(two);
    EXPECT_TRUE(bits[0] && bits[17] && bits[39] && !bits[1]);
}

TEST(Brightplay, ListOwnsItsItems) {
    Brightplay::fCList<std::string*> list;
    for (const char* text : {"a", "b", "d"}) list.InsertAt(0, std::make_unique<std::string>(text));
    list.InsertAt(3, std::make_unique<std::string>("c"));
    EXPECT_EQ(list.DeleteAt(5), 4);
    EXPECT_EQ(list.DeleteAt(1), 3);
    EXPECT_EQ(*list[1], "c");
    list.SetAllocationSize(1);
    EXPECT_EQ(list[1], nullptr);
}

TEST(Brightplay, QueueTakesAllOrNothing) {
    Brightplay::QueueType<int32_t> queue(4);
    const int32_t in[] = {1, 2, 3};
    int32_t out[3];
    EXPECT_TRUE(queue.Add(in, 3) && queue.Remove(nullptr, 1));
    EXPECT_FALSE(queue.Add(in, 3));
    EXPECT_TRUE(queue.AddItem(4) && queue.AddItem(5) && !queue.AddItem(6));
    EXPECT_FALSE(queue.Remove(out, 5));
    EXPECT_TRUE(queue.Remove(out, 3));
    EXPECT_THAT(out, testing::ElementsAre(2, 3, 4));
}

}  // namespace
