#include <gtest/gtest.h>

#include <algorithm>

#include "engine/graphics/contexts/bounds.h"
#include "engine/layout/passes/drawing.h"
#include "engine/records/region.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/hit_tests.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "support/drawing.h"
#include "support/score_text.h"

namespace {

EHRECT click(EHPOINT p) { return {p.v, p.h, p.v, p.h}; }
EHPOINT middle_of(const EBOUNDRECT& bounds) {
    const ERECT r = GetRectOVPU(bounds);
    return page_to_device(EPOINT{(r.left + r.right) / 2, (r.top + r.bottom) / 2});
}

constexpr const char* kDuet =
    "4/4 G | | |\n"
    "treble: 4d5+f#5 8e5 8g5 4r 4f#4 | 2.a4 4c5 | 4b4 4d5 4f5 4g5 | 1g5\n"
    "bass: 1d3 | 2f#3 2a3 | 2.b2 4g2 | 1g2";

TEST(LookingUp, ClicksFindNotesCellsAndStavesAtAnyZoom) {
    const support::Score score(kDuet);
    for (const float zoom : {50.f, 100.f, 200.f}) {
        const support::Drawing drawing(2448, 3168, zoom);
        EPage page;
        page.SetPageNum(1);
        ASSERT_TRUE(DrawPage(page, kScoreStaves, nullptr, true));
        const StCurrentEPage current(page);

        int notes = 0;
        for (const IMTREPORT& cell : page.cells) {
            IMTRACKER found;
            EXPECT_GE(HardPointToIMT(middle_of(cell.cell.bounds), &found), 0);
            EXPECT_TRUE(found.Matches(cell.cell));
            for (const ENTREPORT& entry : cell.entries)
                for (const NOTEREPORT& note : entry.notes) {
                    HitList hits;
                    ASSERT_TRUE(HitTestEPage(click(middle_of(note.bounds)), kReportNote, 0, hits));
                    const bool found_it = std::ranges::any_of(
                        hits, [&](const HitList_Item& hit) { return FindEPageReport(hit) == &note; });
                    EXPECT_TRUE(found_it) << "entry " << entry.entnum << " at " << zoom;
                    ++notes;
                }
        }
        EXPECT_EQ(notes, 18);

        // On a clef, and beside the system.
        IMTRACKER first;
        ASSERT_GE(find_imt(2, 1, &first), 0);
        const EHPOINT clef = first.CellToDevice({first.barlineX + 30, first.topLine - 2 * kStaffSpace});
        IMTRACKER found;
        EXPECT_GE(HardPointToIMT(clef, &found), 0);
        EXPECT_TRUE(found.Matches(first));
        const EHPOINT beside{clef.v, 1};
        EXPECT_EQ(HardPointToIMT(beside, nullptr), -1);
        EXPECT_GE(ptINST_imt(beside, &found, false), 0);
        EXPECT_TRUE(found.Matches(first));
        DUNIT away;
        EXPECT_GE(GetClosestIMT(beside, &found, {}, {}, &away), 0);
        EXPECT_TRUE(found.Matches(first));
        EXPECT_GT(away, 0);
    }
}

TEST(LookingUp, RestsAndTheNearestNoteAreFoundWhenAskedFor) {
    const support::Score score(kDuet);
    const support::Drawing drawing(2448, 3168);
    EPage page;
    page.SetPageNum(1);
    DrawPage(page, kScoreStaves, nullptr, true);
    const StCurrentEPage current(page);
    const IMTREPORT& cell = *GetIMTReport(find_imt(1, 1, nullptr));
    const ENTREPORT& rest = cell.entries[3];
    const auto hit = [&](uint16_t options) {
        HitList hits;
        HitTestIMTReports(click(middle_of(rest.bounds)), kReportEntry, {.staff = 1, .measure = 1}, options,
                          hits);
        const auto* entry = hits.count() ? dynamic_cast<const ENTREPORT*>(hits[0].report()) : nullptr;
        return entry ? entry->entnum : 0;
    };
    EXPECT_EQ(hit(kHitNotesOnly), 0);
    EXPECT_EQ(hit(kHitNotesOnly | kHitRests), rest.entnum);
    const int32_t nearest = hit(kHitNotesOnly | kHitNearest);
    EXPECT_TRUE(nearest == cell.entries[2].entnum || nearest == cell.entries[4].entnum);
}

TEST(LookingUp, TheNearestEntryIsOneOfTheVoiceAskedFor) {
    const support::Score score("4/4\ntreble: 2e5 {4e4 4f4} 2g5");
    const support::Drawing drawing(2448, 3168);
    EPage page;
    page.SetPageNum(1);
    DrawPage(page, kScoreStaves, nullptr, true);
    const StCurrentEPage current(page);
    for (const ENTREPORT& entry : GetIMTReport(0)->entries)
        for (const int16_t voice : {0, 1}) {
            HitList hits;
            HitTestIMTReports(click(middle_of(entry.bounds)), kReportEntry, {.voice = voice}, kHitNearest,
                              hits);
            ASSERT_EQ(hits.count(), 1);
            EXPECT_TRUE(dynamic_cast<const ENTREPORT&>(*hits[0].report()).is_in(0, voice));
        }
}

TEST(LookingUp, WalksGoOnBeyondThePage) {
    const support::Score score(kDuet);
    const support::Drawing drawing(2448, 3168);
    EPage page;
    const StCurrentEPage current(page);  // with nothing on it
    std::vector<int> notes;
    const auto gather = [&](const WalkedEntry& walked) {
        EXPECT_FALSE(walked.onPage);
        notes.push_back(walked.report.notes.count());
        return true;
    };
    EXPECT_TRUE(IterateEntryReports({.staff = 1, .firstMeasure = 1, .lastMeasure = 2}, gather));
    EXPECT_EQ(notes, (std::vector{2, 1, 1, 0, 1, 1, 1}));
    notes.clear();
    IterateEntryReports({.staff = 1, .firstMeasure = 1, .lastMeasure = 2, .pastRests = false}, gather);
    EXPECT_EQ(notes, (std::vector{2, 1, 1}));
    EXPECT_EQ(page.cells.count(), 0);
}

}  // namespace
