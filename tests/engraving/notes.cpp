#include <gmock/gmock.h>

#include <set>

#include "engine/engraving/measuring.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawing_state.h"
#include "engine/reports/page.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;

// The first measure of a score, as it is drawn.
struct Drawn {
    explicit Drawn(const std::string& staves) : score("4/4\n" + staves) { draw(); }
    void draw() { support::draw_page(page, 0, 100, "notes"); }
    const ENTREPORT& entry(int index, int staff = 1) const { return page.cells[staff - 1].entries[index]; }

    support::Score score;
    EPage page;
};

// Of each note from below: 0 for the accidentals next to the notes.
std::vector<int> columns(const std::string& chord) {
    const Drawn drawn("treble: " + chord);
    std::set<OFIX, std::greater<>> edges;
    for (const NOTEREPORT& note : drawn.entry(0).notes) edges.insert(note.accidental.right);
    std::vector<int> found;
    for (const NOTEREPORT& note : drawn.entry(0).notes)
        found.push_back(int(std::distance(edges.begin(), edges.find(note.accidental.right))));
    return found;
}

TEST(Accidentals, StandInColumns) {
    EXPECT_THAT(columns("4c#4+c#6"), ElementsAre(0, 0));
    EXPECT_THAT(columns("4c#4+b#4"), ElementsAre(0, 0));  // a seventh is far enough
    EXPECT_THAT(columns("4c#4+a#4"), ElementsAre(1, 0));
    EXPECT_THAT(columns("4c#4+e#4+g#4"), ElementsAre(1, 2, 0));
    EXPECT_THAT(columns("4c#4+c#5+e#5"), ElementsAre(1, 1, 0));  // octaves stay together
}

TEST(LedgerLines, ReachAQuarterSpaceBeyondTheHead) {
    const support::Score score("4/4\ntreble: 1a5");
    const MeasuringScope measuring;
    STGRAF staff(1, 0, 1);
    STAFFRANGELIST definitions;
    definitions.LoadStaffRangeList(1, 1);
    const EKeySig key;
    const TIMESIG metre;
    staff.PrepTgrafsForDrawing(GFHOLD(1, 1), definitions, key, metre, {});
    ENTRYBOUNDRECTS drawn;
    Entry_Attached_Table items;
    MeasureEntry(staff, 0, false, {ORVENASTATE(), metre, key, 0}, drawn, items);
    const OFIX pen = DefLegerlineWidth / 2;  // bounds go round a line
    EXPECT_EQ(to_ovpu(drawn.notes.left - drawn.entry.left - pen).value, 6);
    EXPECT_EQ(to_ovpu(drawn.entry.right - drawn.notes.right - pen).value, 6);
}

TEST(Dots, StandInSpacesOfTheirOwn) {
    const auto heights = [](const std::string& music, int entry) {
        const Drawn drawn("treble: " + music);
        std::vector<int> found;  // in steps above the middle line
        for (const NOTEREPORT& note : drawn.entry(entry).notes) {
            const OVPU y = to_ovpu((note.dots.top + note.dots.bottom) / 2) - drawn.page.cells[0].cell.topLine;
            found.push_back(rounded(y.value / 12.0) + 4);
        }
        return found;
    };
    EXPECT_THAT(heights("2.b4", 0), ElementsAre(1));
    EXPECT_THAT(heights("2.b4+c5", 0), ElementsAre(-1, 1));
    EXPECT_THAT(heights("2.g4+b4+d5", 0), ElementsAre(-1, 1, 3));
    EXPECT_THAT(heights("1g5\n  layer 2: 2.g4", 1), ElementsAre(-3));  // of a lower voice: below
}

TEST(Voices, StandSideBySideWhereTheirHeadsWouldMeet) {
    const struct {
        const char *upper, *lower;
        int side;  // of the lower voice
    } kCases[] = {{"4e5", "4c5", 0}, {"4c5", "4c5", 0},  {"4d5", "4c5", 1},
                  {"2c5", "4c5", 1}, {"4c5", "4e5", -1}, {"4c5+d5", "2c5", 2}};
    for (const auto& [upper, lower, side] : kCases) {
        const Drawn drawn(std::string("treble: ") + upper + "\n  layer 2: " + lower);
        const int apart = to_ovpu(drawn.entry(1).bounds.left - drawn.entry(0).bounds.left).value;
        EXPECT_NEAR(apart, side * 26, 4) << upper << ' ' << lower;
    }
}

TEST(Tablature, FretsStandOnTheirStringsWithoutMeeting) {
    const Drawn drawn("tab: 1e2+b2+e3+g3+b3+e4\ntablature 1");
    const IMTRACKER& cell = drawn.page.cells[0].cell;
    ASSERT_EQ(drawn.entry(0).notes.count(), 6);
    OVPU string = cell.bottomLine;
    for (const NOTEREPORT& note : drawn.entry(0).notes) {
        EXPECT_NEAR(to_ovpu((note.bounds.top + note.bounds.bottom) / 2).value, string.value, 4);
        string += to_ovpu(cell.lineSpacing);
    }
}

// The checking build stops at a division by zero.
TEST(Notes, AreDrawnWhereNothingHasALength) {
    Drawn drawn("treble: 8c5 8e5 3:2/8(8a4 8r 8c6) g8d5 4.c4+d4~ 8~c4");
    const OVPU full = std::exchange(uSTEMLENGTH, OVPU()), shortened = uSTEM2;
    for (const int16_t lines : {0, 1}) {
        STAFFSPEC staff(1);
        staff.SetNormalStaffLines(lines);
        staff.SaveStaffSpec(1);
        MSPEC measure(1);
        measure.width = 1;  // all notes of a beam in one place
        measure.SaveMSPEC();
        uSTEM2 = OVPU(lines);
        drawn.draw();
        EXPECT_EQ(drawn.page.cells[0].entries.count(), 8);
    }
    uSTEMLENGTH = full, uSTEM2 = shortened;
}

}  // namespace
