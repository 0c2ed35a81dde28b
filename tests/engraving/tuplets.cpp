#include "engine/score/entries/tuplets.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/engraving/part_listener.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/reports/cell.h"
#include "engine/reports/page.h"
#include "engine/reports/page_tables.h"
#include "engine/score/frames/frame.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

struct Sign {
    int notes = 0;
    bool hasBracket = false, above = false;
    EPOINT number, left, right;  // from the start of the music and from the middle line
};

// The tuplets of a measure as they were drawn last.
class Signs : public PartListener {
public:
    Signs(
        const std::string& music, void (*change)(TUPLETDEF&) = [](TUPLETDEF&) {},
        const std::string& words = "")
        : score_("2/4 |\ntreble: " + music + " |" + words) {
        int32_t entry = 0;
        for (int16_t i = 0; TUPLETDEF::SweepAll(entry, i);) {
            TUPLETDEF definition;
            definition.LoadTupletDef(entry, i);
            change(definition);
            definition.SaveTupletDef(entry, i);
        }
        gPartListener = this;
        support::draw_page(page, 0, 100, "tuplets");
        gPartListener = nullptr;
        const OVPU middle = page.cells[0].cell.topLine - 2 * kStaffSpace;
        for (Sign& sign : signs)
            for (EPOINT* p : {&sign.number, &sign.left, &sign.right}) p->y -= middle;
    }
    void tuplet(const DrawnTuplet& drawn) override {
        const int notes = drawn.tuplet.definition.symbolicNum;
        std::erase_if(signs, [&](const Sign& sign) { return sign.notes == notes; });
        const auto in_music = [](EPOINT p) { return EPOINT{p.x - GState::CurGState.music_left, p.y}; };
        signs.push_back({notes, drawn.hasBracket, drawn.above, in_music(drawn.number), in_music(drawn.left),
                         in_music(drawn.right)});
    }
    const Sign& operator[](int notes) const { return *std::ranges::find(signs, notes, &Sign::notes); }

    EPage page;
    std::vector<Sign> signs;

private:
    support::Score score_;
};

constexpr OVPU kTopOfStaff = 2 * kStaffSpace;

TEST(Tuplets, StandBeyondStemsAndStaff) {
    const Signs up("3:2/8(8c4 8d4 8e4)"), down("3:2/4(4c5 4d5 4e5)");
    EXPECT_TRUE(up[3].above);
    EXPECT_GE(up[3].left.y, kTopOfStaff + kStaffSpace / 2);
    EXPECT_GE(up[3].number.y, kTopOfStaff);
    EXPECT_FALSE(down[3].above);
    EXPECT_LE(down[3].left.y, -kTopOfStaff - kStaffSpace / 2);
    EXPECT_GT(down[3].right.y, down[3].left.y);  // with the notes
    EXPECT_EQ(down.page.spanning.list<Tuplet_Object>().count(), 1);

    const Signs sung(
        "3:2/8(8c5 8d5 8e5)", [](TUPLETDEF&) {}, "\nverse 1: mer- ri- ly");
    EXPECT_TRUE(sung[3].above);
    EXPECT_GE(sung[3].number.y, kTopOfStaff);
}

TEST(Tuplets, LongOnesStandBeyondShortOnes) {
    const Signs signs("3:2/4(4c5 5:4/16(16d5 16e5 16d5 16e5 16d5) 4c5)");
    EXPECT_LT(signs[3].left.y, signs[5].left.y - kStaffSpace);
    EXPECT_LT(signs[3].left.x, signs[5].left.x);
}

TEST(Tuplets, NumbersStandInTheMiddle) {
    const auto place_of_middle = [](const Signs& signs, int notes) {
        const Sign& sign = signs[notes];
        return (sign.number.x - sign.left.x).value * 100 / (sign.right.x - sign.left.x).value;
    };
    EXPECT_NEAR(place_of_middle(Signs("3:2/4(4c4 4d4 4e4)"), 3), 50, 3);
    EXPECT_NEAR(place_of_middle(Signs("4:3/8(8c4 8d4 8e4 8f4)"), 4), 50, 7);  // over the stems
    // in time, not between the ends
    EXPECT_GT(place_of_middle(Signs("3:2/4(4c4 2e4)"), 3), 60);
    const Signs none("3:2/4(4c4 4d4 4e4)", [](TUPLETDEF& tuplet) { tuplet.symbolicNum = 0; });
    EXPECT_EQ(none.signs.size(), 1u);
}

TEST(Tuplets, BracketsFollowTheirSettings) {
    const Signs beamed("3:2/8(8c5 8d5 8e5)",
                       [](TUPLETDEF& tuplet) { tuplet.SetAutoBracketStyle(kTupletBracketUnlessBeamed); });
    EXPECT_FALSE(beamed[3].hasBracket);
    const Signs level("3:2/4(4c5 4e5 4g5)", [](TUPLETDEF& tuplet) { tuplet.tupFlags |= kTupletLevel; });
    EXPECT_EQ(level[3].left.y, level[3].right.y);
    const Signs steep("3:2/4(4c4 4g4 4d6)", [](TUPLETDEF& tuplet) { tuplet.set_placement(kTupletAbove); });
    const double slope =
        double((steep[3].right.y - steep[3].left.y).value) / (steep[3].right.x - steep[3].left.x).value;
    EXPECT_NEAR(slope, 0.176, 0.01);  // 10 degrees
}

}  // namespace
