#include "engine/utility/texts/local_forms.h"

#include <gtest/gtest.h>

#include "engine/utility/sort.h"

TEST(LocalForms, dates_and_texts_follow_the_users_language) {
    const OrvenaDate day{126, 3, 9};
    EXPECT_EQ(FormatOrvenaDate(day, kShortDate), "3/9/26");  // tests run in the C locale
    EXPECT_EQ(FormatOrvenaDate(day, kLongDate), "March 9, 2026");
    EXPECT_EQ(FormatOrvenaDate({0, 5, 12}, kLongDate), "");
    EXPECT_LT(HardTextOrder("Ähre", "Zebra"), 0);
    EXPECT_EQ(HardTextOrder("Duo", "Duo"), 0);
}

TEST(LocalForms, decimal_separator_of_the_desktop) {
    std::string number = "2.5";
    EXPECT_EQ(DecimalToLocal(number), "2.5");
    EXPECT_EQ(LocalToDecimal(number), "2.5");
    number = "2,5";
    EXPECT_EQ(LocalToDecimal(number), "2.5");
}

TEST(HardSort, leaves_sorted_records_alone) {
    static int compared;
    const auto compare = [](const void* a, const void* b) {
        ++compared;
        return static_cast<const int*>(a)[0] - static_cast<const int*>(b)[0];
    };
    int records[][2] = {{3, 0}, {1, 1}, {3, 2}, {1, 3}};
    EXPECT_TRUE(HardSort(records, 4, sizeof records[0], compare));
    const int order[] = {1, 3, 0, 2};
    for (int i = 0; i < 4; ++i) EXPECT_EQ(records[i][1], order[i]);
    compared = 0;
    EXPECT_FALSE(HardSort(records, 4, sizeof records[0], compare));
    EXPECT_EQ(compared, 3);
    EXPECT_FALSE(HardSort(records, 0, sizeof records[0], compare));
}
