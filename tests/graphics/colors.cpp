#include "engine/graphics/contexts/colors.h"

#include <gmock/gmock.h>

#include <cstring>
#include <vector>

#include "engine/graphics/contexts/gstate.h"

TEST(Colors, follow_what_people_choose) {
    const COLOR_PREFS before = GetColorPrefs();
    EXPECT_EQ(GetOrvenaItemColor(ECI_REPEATS), ECOLOR_BLUE);
    EXPECT_EQ(GetOrvenaItemColor(ECI_LAYER_1, true).red, 49151);  // hidden: 75 % white
    SetUseLinkedColoring(true);
    EXPECT_EQ(GetOrvenaItemColor(ECI_REPEATS, false, true), ECOLOR_ORANGE);
    SetUseOrvenaColoring(false);
    EXPECT_EQ(GetOrvenaItemColor(ECI_REPEATS), ECOLOR_BLACK);

    // Ten stored colours leave the other fifteen; a block that is cut short changes nothing.
    COLOR_PREFS stored = before;
    stored.count = 10;
    for (ECOLOR& color : stored.colors) color = ECOLOR_VIOLET;
    const auto bytes = std::as_bytes(std::span(&stored, 1));
    UseColorPrefs(bytes.first(12 + 9 * 8));
    EXPECT_EQ(GetColorPrefs().colors[0], ECOLOR_BLACK);
    UseColorPrefs(bytes.first(12 + 10 * 8));
    EXPECT_EQ(GetOrvenaItemColor(ECI_LYRICS), ECOLOR_VIOLET);
    EXPECT_EQ(GetOrvenaItemColor(ECI_REPEATS), ECOLOR_BLUE);
    UseColorPrefs(std::as_bytes(std::span(&before, 1)));
}
