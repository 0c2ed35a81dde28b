#include <gtest/gtest.h>

#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/store/options/option_variables.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

// Between the notes, clear of accidentals and grace notes.
TEST(ClefChanges, HaveRoomOfTheirOwn) {
    const support::Score score(
        "4/4 | | | |\n"
        "bass: 8d3 8a3 8e4 treble 8c#4 4d4 4d4 | 4d4 4d4 bass g8e3 2d3 | 2d3 8d3 8d3 8d3 8d#3 g8d3 | "
        "treble 1d5 | 2c5 4c5 4c5 bass g16c3 g16d3");
    support::space_music();
    for (const int16_t number : {0, 1}) {
        EPage page;
        support::draw_page(page, number, 200, "clef-changes");
        const StCurrentEPage current(page);
        int clefs = 0;
        for (const IMTREPORT& cell : page.cells)
            for (const Clef_Object& clef : cell.attached.list<Clef_Object>()) {
                if (clef.bounds.right < cell.cell.bounds.left) continue;  // it opens the system
                ++clefs;
                EXPECT_EQ(clef.ownerMeasure, clef.midMeasure ? -1 : 4);
                for (const ENTREPORT& entry : cell.entries)
                    EXPECT_TRUE(entry.bounds.right < clef.bounds.left ||
                                OFIX(entry.accidentalsX) > clef.bounds.right)
                        << "measure " << cell.cell.measure << ", entry " << entry.entnum;
            }
        EXPECT_EQ(clefs, 4);
    }
}

}  // namespace

TEST(ClefChanges, KeepClearOfRepeatDots) {
    const support::Score score(
        "2/4 :| :|\n"
        "treble: 4c5 32c5 32d5 32e5 32c5 32c5 32d5 32e5 32c5 | 2c5 | bass 2c3");
    support::space_music();
    EPage page;
    support::draw_page(page, 0, 400, "repeat-dots");
    const auto dots_of = [](const IMTREPORT& cell) {
        return cell.attached.list<Repeat_Object>()[0].bounds.left;
    };
    EXPECT_LT(page.cells[0].entries[8].bounds.right, dots_of(page.cells[0]));
    EXPECT_LT(page.cells[1].attached.list<Clef_Object>()[0].bounds.right, dots_of(page.cells[1]));
}

TEST(ClefChanges, InsideALongRestAreSeenAtItsEnd) {
    const support::Score score("4/4 | | | |\ntreble: 1c5 | | bass | | 1c3");
    MULTIMEASREST rest(DefaultMultiMeasRest);
    rest.endMeasure = 5;
    rest.Save(2);
    support::space_music();
    EPage page;
    support::draw_page(page, 1, 200, "clef-in-rest");
    ASSERT_EQ(page.cells.count(), 3u);
    const auto& clefs = page.cells[1].attached.list<Clef_Object>();
    ASSERT_EQ(clefs.count(), 1u);
    EXPECT_EQ(clefs[0].ownerMeasure, 5);
}
