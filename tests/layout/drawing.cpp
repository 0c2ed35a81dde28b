#include <gtest/gtest.h>

#include "engine/graphics/contexts/bounds.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page.h"
#include "engine/score/staves/staff.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

// Document units of the report's page, at 100 %.
OVPU from_page(OFIX v) { return OVPU(scaled(v.value, 1, 64 * 4)); }

TEST(Drawing, ReportsTellWhatLiesWhere) {
    const support::Score score(
        "4/4 D | | 3/4 Bb\n"
        "treble: 4d5 8e5 8g5 4c6 4f#4 | 2.a4 4c5 | 4bb4 4d5 4f5\n"
        "bass: 1d3 | 2f#3 2a3 | 2.bb2");
    EPage page;
    support::draw_page(page, 0, 400, "three-measures");
    const StCurrentEPage current(page);
    ASSERT_EQ(CountIMT(), 6);

    for (const IMTREPORT& cell : page.cells) {
        OFIX left = OFIX::min();
        for (const ENTREPORT& entry : cell.entries) {
            EXPECT_GT(entry.bounds.left, left) << "measure " << cell.cell.measure;
            left = entry.bounds.left;
            EXPECT_GT(entry.bounds.left, cell.cell.bounds.left);
            EXPECT_LT(entry.bounds.right, cell.cell.bounds.right);
            EXPECT_EQ(FindEntryReport(cell.cell.staff, cell.cell.measure, entry.entnum), &entry);
        }
    }

    const IMTREPORT& first = *GetIMTReport(find_imt(1, 1, nullptr));
    ASSERT_EQ(first.entries.count(), 5);
    const ENTREPORT& c6 = first.entries[3];
    // on the middle line, with half its own width
    EXPECT_NEAR(from_page(c6.stem.bottom).value, (first.cell.topLine - 2 * kStaffSpace).value, 2);
    EXPECT_EQ(c6.GetHVal(0), first.cell.topLine + 2 * kStaffSpace);
    EXPECT_TRUE(c6.has(kReportHasAccidentals));
    EXPECT_LT(c6.accidentalsX, to_ovpu(c6.bounds.left));
    EXPECT_EQ(first.entries[1].stemType, kBeamStartStem);
    EXPECT_EQ(first.entries[2].stemType, kBeamEndStem);
}

// Also in a measure without notes.
TEST(Drawing, SlashesStandForTheBeats) {
    const support::Score score(
        "6/8 |\n"
        "treble: 8d5 8e5 8g5 4.c6 |");
    const auto slashes = [](bool by_metre) {
        STAFFSPEC staff(1);
        staff.SetAlternateNotationStuff({.style = kSlashNotation, .byMetre = by_metre});
        staff.SaveStaffSpec(1);
        EPage page;
        support::draw_page(page, 0, 100, by_metre ? "slashes-on-beats" : "slashes-on-quarters");
        return std::pair(page.cells[0].entries.count(), page.cells[1].entries.count());
    };
    EXPECT_EQ(slashes(true), std::pair(2, 2));
    EXPECT_EQ(slashes(false), std::pair(3, 3));
}

}  // namespace
