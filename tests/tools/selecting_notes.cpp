#include <gmock/gmock.h>

#include <stdexcept>

#include "app/editing/current_region.h"
#include "app/shell/commands/commands.h"
#include "app/shell/music_view.h"
#include "app/shell/tool_messages.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page_space.h"
#include "engine/score/time/regions.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "tools/region_test.h"

using namespace platform;

namespace {

constexpr char kTune[] =
    "4/4 | | | | 6/8\n"
    "treble: 4c5 4d5 4e5 4f5 | 2c5 g8b4 2d5 | 3:2/4(4a4 4b4 4c5) 4a4 4r | 1c5 | 4.a4 4a4 8b4\n"
    "  layer 2: | | | 4f4 4g4 4a4 4g4\n"
    "bass: 2c3 2d3 | 1c4 | | 1e4 | 2.a3";

struct Place {
    int16_t staff, measure;
    int entry;         // from left to right
    int percent = 50;  // of its width
};

class SelectingNotes : public RegionTest {
protected:
    SelectingNotes() { write(kTune); }

    Point on(const Place& place) {
        run_waiting();
        view.page_cache();
        const IMTREPORT* cell = GetIMTReport(find_imt(place.staff, place.measure, nullptr));
        std::vector<EBOUNDRECT> heads;
        for (const ENTREPORT& entry : cell->entries) heads.push_back(entry.bounds);
        std::ranges::sort(heads, {}, &EBOUNDRECT::left);
        const EBOUNDRECT& r = heads.at(size_t(place.entry));
        return ToViewPoint(page_to_device(
            {to_ovpu(r.left + (r.right - r.left) * place.percent / 100), to_ovpu((r.top + r.bottom) / 2)}));
    }

    // "1:1024-2": times of the selection; a measure's own ends stay away.
    std::string selected() {
        run_waiting();
        const TMXREGION r = GetCurrentRegion(false);
        if (r.IsOrvenaRegionEmpty()) return "nothing";
        const auto time = [](const TMXMUSICPOINT& point, ODU end) {
            return std::to_string(point.measure) +
                   (point.odu == end ? "" : ":" + std::to_string(point.odu.value));
        };
        return time(r.start, 0) + "-" + time(r.end, kMeasureEnd);
    }

    // A frame from above the first note to the last one's staff.
    std::string frame(const Place& from, const Place& to) {
        program.press(kEscapeKey);
        const Point start{on(from).x, at(from.staff, from.measure).y - 45};
        robot::drag(view, start, on(to));
        return selected();
    }
};

}  // namespace

TEST_F(SelectingNotes, AFrameHoldsTheNotesWhoseHeadsHaveTheirMiddleInIt) {
    const struct {
        Place from, to;
        const char* selects;
    } cases[] = {
        {{1, 1, 1, 20}, {1, 1, 1, 80}, "1:1024-1:2047"}, {{1, 1, 1, 80}, {1, 1, 3, 20}, "1:2048-1:3071"},
        {{1, 2, 2, 0}, {1, 2, 2, 90}, "2:2048-2"},    // a half note
        {{1, 2, 1, -40}, {1, 2, 1, 99}, "2:2048-2"},  // its grace note alone
        {{1, 3, 1, 0}, {1, 3, 2, 90}, "3:683-3:2047"},   {{1, 3, 4, 0}, {1, 3, 4, 99}, "3:3072-3"},  // a rest
        {{1, 4, 0, -20}, {1, 4, 2, 60}, "4-4:2047"},  // above another voice
        {{1, 1, 3, 0}, {1, 2, 0, 90}, "1:3072-2:2047"},  {{1, 5, 1, 0}, {1, 5, 1, 90}, "5:1536-5:2559"},
        {{1, 1, 0, 130}, {1, 1, 0, 230}, "1-1:1023"},  // no head: what sounds there
        {{1, 1, 1, 20}, {2, 1, 1, 80}, "1:1024-1:3071"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(frame(c.from, c.to), c.selects)
            << c.from.staff << '.' << c.from.measure << '.' << c.from.entry << ' ' << c.from.percent;
}

TEST_F(SelectingNotes, ShiftClickTakesTheWholeNote) {
    frame({1, 1, 1, 20}, {1, 1, 1, 80});
    robot::click(view, on({1, 2, 0, 90}), kShift);
    EXPECT_EQ(selected(), "1:1024-2:2047");
    frame({1, 3, 1, 0}, {1, 3, 1, 90});
    robot::click(view, on({1, 2, 2, 10}), kShift);
    EXPECT_EQ(selected(), "2:2048-3:1364");
}

TEST_F(SelectingNotes, MeasuresTakeThePlaceOfTheOneTheyAreDroppedOnAndBeatsBeginWithTheNote) {
    constexpr char kBefore[] = "4c5 4d5 4e5 4f5 | 1f5 | 4a4 2b4 4a4\nbass: 1c3 | 1d3 | 1e3";
    const struct {
        int16_t measures;  // from the first one on; 0: its second and third quarter
        Place taken, dropped;
        const char* result;
        uint16_t keys = 0;
    } cases[] = {
        {1, {1, 1, 0}, {1, 3, 1, 80}, "4c5 4d5 4e5 4f5 | 1f5 | 4c5 4d5 4e5 4f5\nbass: 1c3 | 1d3 | 1c3"},
        {1,
         {1, 1, 0},
         {1, 3, 1, 80},
         "4c5 4d5 4e5 4f5 | 1f5 | 4c5 4d5 4e5 4f5 | 4a4 2b4 4a4\nbass: 1c3 | 1d3 | 1c3 | 1e3",
         kCommand},
        {0, {1, 1, 1}, {1, 3, 1, 80}, "4c5 4d5 4e5 4f5 | 1f5 | 4a4 4d5 4e5 4a4\nbass: 1c3 | 1d3 | 1e3"},
        // On the measure or note by which they were taken they change nothing.
        {2, {2, 2, 0}, {2, 2, 0, 300}, kBefore},
        {0, {1, 1, 2}, {1, 1, 2}, kBefore},
    };
    for (const auto& c : cases) {
        write(std::string("4/4 | |\ntreble: ") + kBefore);
        c.measures ? select(1, 2, 1, c.measures) : void(frame({1, 1, 1, 0}, {1, 1, 2, 99}));
        const Point from = on(c.taken), to = on(c.dropped);
        step([&] { robot::drag(view, from, {to.x, to.y + 6}, c.keys); });
        const std::string text = score->text();
        EXPECT_EQ(text.substr(text.find("treble: ") + 8), c.result) << &c - cases;
    }
}

TEST_F(SelectingNotes, ADragFromBesideTheLinesDrawsAFrameUnlessItCarriesTheSelection) {
    const Point note = on({1, 1, 1}), last{on({1, 1, 2}).x + 8, note.y};
    const IMTRACKER cell = GetIMTReport(find_imt(1, 1, nullptr))->cell;
    const Point above{note.x - 12, ToViewPoint(cell.CellToDevice({0, cell.topLine + 6})).y};
    program.press(kEscapeKey);
    robot::drag(view, above, last);
    EXPECT_EQ(selected(), "1:1024-1:3071");
    robot::click(view, above);
    EXPECT_EQ(selected(), "1-1");
    const std::string before = score->text();
    robot::drag(view, above, on({1, 2, 0}));
    EXPECT_EQ(selected(), "1-1");
    EXPECT_NE(score->text(), before);
}

TEST_F(SelectingNotes, NotesOutsideTheStaffAndTheSpaceBetweenStavesBelongToIt) {
    robot::click(view, on({2, 2, 0}));
    EXPECT_EQ(selected(), "2-2");
    robot::click(view, on({2, 2, 0}), 0, 2);
    const Point between{at(1, 2).x, (at(1, 2).y + at(2, 2).y) / 2};
    robot::click(view, between, kControl);
    robot::choose_command(command("MMCr"));
    run_waiting();
    EXPECT_EQ(selected(), "2-2");
    robot::click(view, {at(1, 4).x, between.y});
    EXPECT_EQ(selected(), "nothing");
}
