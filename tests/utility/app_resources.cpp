#include "engine/utility/app_resources.h"

#include <gtest/gtest.h>

#include "engine/records/colors.h"

TEST(AppResources, colours_and_files) {
    ECOLOR color;
    EXPECT_TRUE(GetRGBResource(10131, color));
    EXPECT_EQ(color, (ECOLOR{0x2020, 0x2020, 0x2020}));
    EXPECT_FALSE(GetRGBResource(1, color));
    EXPECT_EQ(color, ECOLOR_BLACK);

    EXPECT_EQ(GetResourceFSSpec("colors/nothing"), FSSpec());
    const FSSpec file = GetResourceFSSpec("colors/10131");
    EXPECT_EQ(std::filesystem::file_size(file), 6u);
    EXPECT_EQ(GetResourceFSSpec("colors/10131"), file);
}
