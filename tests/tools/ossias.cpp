#include <gmock/gmock.h>

#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/editing/notes/mirrors.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "app/tools/ossias/ossia_edits.h"
#include "app/tools/selection_table.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/time/regions.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/files/files.h"
#include "platform/robot.h"
#include "support/support.h"
#include "tools/region_test.h"
#include "tools/simple_entry_test.h"

using namespace platform;
using testing::EndsWith;
using Script = DialogScripts::Script;

namespace {

constexpr int16_t kOK = 1;

Script filling(std::vector<std::pair<int16_t, std::string>> texts, const std::string& picture,
               std::vector<int16_t> pressed = {}) {
    return [=](EDLG dialog) {
        for (const auto& [item, text] : texts) SetDlgItemText(dialog, item, text);
        for (const int16_t item : pressed) press(dialog, item);
        dialog.form()->picture().save(support::picture_path("dialog-of-" + picture));
        press(dialog, kOK);
    };
}

class OssiaTool : public RegionTest {
protected:
    OssiaTool() {
        write("4/4 D | |\ntreble: 4c#5 4d5 4e5 4f#5 | 1g5 | 1a5\nbass: 1d3 | 1a2 | 1d3\ntop 500");
        SetCurrentTool(TTID_Ossia);
    }

    Point handle(int index = 0) {
        run_waiting();
        view.page_cache();
        view.SyncMusicOrigin();
        for (const SELECTIONS& record : SelectTable().active())
            if (index-- == 0) return ToViewPoint(record.GetDevicePoint());
        ADD_FAILURE() << "no such handle";
        return {};
    }

    const StWholeEdition whole_;
};

}  // namespace

TEST_F(OssiaTool, MakesEditsAndMovesThem) {
    const Script designer = filling({{11, "1"}, {13, "1"}, {41, "60"}}, "ossia", {6, 33});
    const Script brace = filling({}, "brackets", {7});
    const Script with_bracket = filling({}, "ossia-with-bracket", {8, 16, 24});
    const Point second = at(1, 2);
    EXPECT_THAT(step(
                    [&] {
                        robot::click(view, {second.x, second.y - 8}, 0, 2);
                    },
                    {designer, filling({{7, "0"}, {9, "0.8"}}, "ossia-in-measure")}),
                EndsWith("Create Ossia"));
    const Point below = at(2, 1);
    EXPECT_THAT(step([&] { robot::click(view, below, 0, 2); },
                     {with_bracket, brace, filling({{9, "-4"}}, "ossia-on-page")}),
                EndsWith("Create Ossia"));
    program.picture("ossias");

    MeasOssiaAssign in_measure;
    PageOssiaAssign on_page;
    ASSERT_TRUE(in_measure.LoadMeasOssiaAssign(1, 2, 0));
    ASSERT_TRUE(on_page.LoadPageOssiaAssign(1, 0));
    const int16_t vert = on_page.vert;
    const Point page_handle = handle(0);
    EXPECT_THAT(step([&] {
                    robot::drag(view, page_handle, {page_handle.x + 10, page_handle.y + 20});
                }),
                EndsWith("Move Ossia"));
    on_page.LoadPageOssiaAssign(1, 0);
    EXPECT_NEAR(on_page.vert, vert - 80, 2);

    robot::click(view, handle(1));
    step([&] { program.press(kUpKey); });
    const int16_t before = in_measure.vert;
    in_measure.LoadMeasOssiaAssign(1, 2, 0);
    EXPECT_GT(in_measure.vert, before);
    const Point measure_handle = handle(1);
    EXPECT_THAT(step([&] { robot::click(view, measure_handle, 0, 2); }, {filling({{41, "80"}}, "ossia")}),
                EndsWith("Edit Ossia"));
    const Script higher = filling({{9, "1"}}, "ossia-in-measure");
    const Point larger = handle(1);
    EXPECT_THAT(step(
                    [&] {
                        robot::click(view, larger, kControl);
                        robot::choose_command(command("xOsA"));
                    },
                    {higher}),
                EndsWith("Edit Ossia"));
    program.picture("ossias-moved");
}

// Whoever shows the music of another measure is drawn again when that changes.
TEST_F(SimpleEntryTest, MirrorsAndOssiasFollowTheirSource) {
    open(
        "4/4 C | | |\ntreble: 4c5 4d5 4e5 4f5 | 1g5 | |\nbass: 1c3 | 1g2 | 1c3 | 1c3\nbreak 3\n"
        "ossia 2 4 -250 60 1 1\npage-ossia 200 -2000 70 1 1 2 2\ntop 400",
        [] {
            mirror_meas(MakeRegion(kScoreStaves, 1, 1, 0, 1, 1, kMeasureEnd), {kScoreStaves, 1, 3, 0}, {}, 0);
        });
    const auto picture = [this](const std::string& name) {
        program.picture(name);
        std::string bytes;
        EXPECT_FALSE(read_file(support::picture_path(name), bytes));
        return bytes;
    };
    const auto before = picture("source-before");
    act("quarter 1.1:a4");
    program.press(kEscapeKey);
    const auto after = picture("source-changed");
    EXPECT_NE(after, before);
    NewUpdateMusicView(0);
    EXPECT_EQ(picture("source-drawn-anew"), after);

    const std::string written = music();
    act("quarter 3:c5 half 3:e5");
    EXPECT_EQ(music(), written);
    EXPECT_EQ(GFHOLD(1, 3).flags & kMirrorCell, kMirrorCell);
}
