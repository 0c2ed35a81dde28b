#include "app/settings/page_sizes.h"

#include <gtest/gtest.h>

#include <fstream>

#include "app/settings/config_file.h"
#include "engine/utility/files/ini_file.h"
#include "support/program.h"

TEST(PageSizes, AreReadAsInchesAndMustLeaveRoom) {
    const support::Program program;
    std::ofstream(program.home() / "sizes")
        << "[Page Sizes]\nA=8.5,11;0.5,0.5,0.5,0.5\nA=210mm,297mm;1,1,1,1,2\n"
           "Letters=wide,high\nNarrow=4,11;1,1,2,2\nHuge=1e30,11;1,1,1,1\n";
    const Brightplay::INIFile sizes(Brightplay::HFile(program.home(), "sizes"));
    EXPECT_EQ(GetPagePopupOVPUs(sizes, 1, true), (PageSize{3168, 2448, -144, 144, 144, -144, 144}));
    EXPECT_EQ(GetPagePopupOVPUs(sizes, 2, false), (PageSize{2381, 3368, -288, 288, 288, -288, 576}));
    for (const int entry : {0, 3, 4, 5, 6}) EXPECT_FALSE(GetPagePopupOVPUs(sizes, entry, false)) << entry;

    const Brightplay::INIFile shipped(TmxConfigFile(kPageSizesFileName).file);
    for (int entry = 1; entry <= 9; ++entry) EXPECT_TRUE(GetPagePopupOVPUs(shipped, entry, true)) << entry;
}
