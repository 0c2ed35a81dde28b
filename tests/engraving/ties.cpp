#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "engine/engraving/ties/tie_curves.h"
#include "engine/records/entry_flags.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/entries/tie_alterations.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entries.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

struct Tied {
    explicit Tied(const std::string& text) : score(text) {
        support::space_music();
        draw();
    }
    void draw(float percent = 100) { support::draw_page(page, 1, percent, "ties"); }
    const TMXLIST<Tie_Object>& ties() const { return page.spanning.list<Tie_Object>(); }

    // From the lowest to the highest: ^ over, v under.
    std::string directions() const {
        std::vector<TIEREPORT> curves;
        for (const Tie_Object& tie : ties()) curves.push_back(tie.curve);
        std::ranges::sort(curves, {}, [](const TIEREPORT& c) { return c.start.y + c.control1.y; });
        std::string text;
        for (const TIEREPORT& curve : curves) text += curve.control1.y > curve.start.y ? '^' : 'v';
        return text;
    }

    support::Score score;
    EPage page;
};

TEST(Ties, HaveRoomAtTheStartOfALine) {
    for (const std::string music :
         {"1c5~ | 1~c5", "1c5~+e5~ | 2~c5+~e5", "1c5 | 1c5\nlayer 2: 1f4~ | 2~f4"}) {
        const Tied tied("4/4 |\ntreble: " + music + "\nbreak 2");
        const auto half = std::ranges::find_if(tied.ties(), &Tie_Object::arrives);
        ASSERT_NE(half, tied.ties().end()) << music;
        EXPECT_GE(half->curve.end.x - half->curve.start.x, kStaffSpace * 3 / 2) << music;
    }
}

TEST(Ties, HaveRoomAtTheEndOfALine) {
    const support::StNewDocumentOptions options;
    std::string bars = "2/4", music = "treble: 2c5~+e5~+g5~";
    for (int i = 0; i < 40; ++i) {
        bars += " |";
        music += " | 16~c5+~e5+~g5 16d5 16f5 16d5 16f5 16d5 16f5 16c5~+e5~+g5~";
    }
    const Tied tied(bars + '\n' + music);
    for (const Tie_Object& tie : tied.ties()) EXPECT_GE(tie.curve.end.x - tie.curve.start.x, 18);
}

TEST(Ties, CurveAwayFromStemsAndFromEachOther) {
    const struct {
        const char *music, *directions;
    } cases[] = {
        {"2g4~ 2~g4", "v"},
        {"2d5~ 2~d5", "^"},
        {"2a4~ 8~a4 8g5 8g5 8g5", "^"},  // mixed stems
        {"2c4~+e4~+g4~ 2~c4+~e4+~g4", "vv^"},
        {"2c5~+e5~+g5~ 2~c5+~e5+~g5", "v^^"},
        {"2c4~+f4~+g4~+c5~ 2~c4+~f4+~g4+~c5", "vv^^"},  // a second goes apart
        {"2g4~ {2c4~ 2~c4} 2~g4", "v^"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Tied(std::string("4/4 |\ntreble: ") + c.music + " |").directions(), c.directions)
            << c.music;
}

TEST(Ties, GoOverBarlinesAndAreCutAtTheEndOfASystem) {
    std::string measures = "4/4", music = "\ntreble:";
    constexpr int kMeasures = 24;
    for (int i = 1; i <= kMeasures; ++i)
        measures += " |", music += i == 1 ? " 1f4~ |" : i < kMeasures ? " 1~f4~ |" : " 1~f4 |";
    Tied tied(measures + music);
    const int breaks = tied.page.systems.count() - 1;
    ASSERT_GT(breaks, 0);
    EXPECT_EQ(tied.ties().count(), kMeasures - 1 + breaks);
    EXPECT_EQ(std::ranges::count(tied.ties(), true, &Tie_Object::arrives), breaks);
    for (const IMTREPORT& report : tied.page.cells) {
        const IMTRACKER& cell = report.cell;
        for (const Tie_Object& tie : tied.ties()) {
            if (tie.start.entry != report.entries[0].entnum) continue;
            EXPECT_GE(tie.curve.end.x - tie.curve.start.x, kStaffSpace) << cell.measure;
            if (tie.end.entry == tie.start.entry) {
                EXPECT_EQ(tie.curve.end.x, cell.x + cell.width);
            }
        }
    }

    const TIEREPORT first = tied.ties()[0].curve;
    tied.draw(37);
    EXPECT_EQ(tied.ties()[0].curve, first);
}

TEST(Ties, KeepAnOffsetWhenTheyAreFlippedButNotWhereItDoesntFit) {
    Tied tied("4/4 |\ntreble: 2d5~ 2~d5 |");
    const Tie_Object plain = tied.ties()[0];
    HENTRY entry;
    ASSERT_TRUE(entry.LoadEntry(plain.start.entry));
    entry.flags |= kHasDotOrTieAlterations;
    entry.SaveEntry();

    const auto rise_with = [&](uint16_t made) {
        TIESPEC alteration;
        alteration.startVert = -20;
        alteration.startConnection = uint16_t(kTieOffsetOn | made);
        alteration.SaveTIESPEC(plain.start.entry, plain.start.note, kTieStarts);
        tied.draw();
        return tied.ties()[0].curve.start.y - plain.curve.start.y + 6;  // the document's own offset
    };
    EXPECT_EQ(rise_with(kTieOffsetOfOver | +kTieOverNote), -20);
    EXPECT_EQ(rise_with(kTieOffsetOfUnder | +kTieUnderNote), 20);
    EXPECT_EQ(rise_with(kTieOffsetOfUnder | +kTieOverNote), 6);
}

TEST(Ties, KeepTheirPeaksOffTheLinesOfTheStaff) {
    const support::Score score("4/4 |\ntreble: 1r |");
    const auto moved = [](OVPU y) {
        TIEREPORT curve{{0, y}, {20, y + 19}, {80, y + 19}, {100, y}};  // peaks 12 above its ends
        DoSpecialTiePositioning(curve, 0, STAFFSPEC_BASE());
        return curve.control1.y - y - 19;
    };
    EXPECT_EQ(moved(-33), 7);  // 3 above a line
    EXPECT_EQ(moved(-24), 0);  // in the middle of a space
    EXPECT_EQ(moved(39), 0);   // above the staff
}

}  // namespace
