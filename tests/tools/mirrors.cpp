#include <gmock/gmock.h>

#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/editing/notes/mirrors.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "app/tools/selection_table.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "support/support.h"
#include "tools/region_test.h"

using namespace platform;
using testing::ElementsAre;
using testing::EndsWith;
using Script = DialogScripts::Script;

namespace {

constexpr int16_t kOK = 1, kCancel = 2;

class MirrorTool : public RegionTest {
protected:
    MirrorTool() {
        write("4/4 | | |\ntreble: 4c5 8d5 8e5 4f5 4g5 | 1g5 | |\nalto: 1g3 | 1a3 | |\nbreak 3");
        SetCurrentTool(TTID_Mirror);
    }

    // Scale steps over middle C, as the page shows them.
    std::vector<int> steps_at(int16_t staff, int16_t measure) {
        run_waiting();
        view.page_cache();
        std::vector<int> steps;
        for (const ENTREPORT& entry : GetIMTReport(find_imt(staff, measure, nullptr))->entries)
            for (const NOTEREPORT& note : entry.notes) steps.push_back(note.note.tcd >> 4);
        return steps;
    }
    std::string open_at(int16_t staff, int16_t measure, std::vector<Script> answers, uint16_t keys = 0) {
        return step([&] { robot::click(view, at(staff, measure), keys, 2); }, answers);
    }

    const StWholeEdition whole_;
};

Script pressing(std::vector<int16_t> items, const std::string& picture = "") {
    return [=](EDLG dialog) {
        for (const int16_t item : items) press(dialog, item);
        if (!picture.empty()) dialog.form()->picture().save(support::picture_path("dialog-of-" + picture));
        press(dialog, kOK);
    };
}

// In the music that a dialog shows: dots from the middle, and from a sixth of the way down.
void drag_in(EDLG dialog, int16_t item, Point from, Point to) {
    run_waiting();
    const View& pane = *dynamic_cast<DrawnControl&>(*dialog.form()->item(item)).view();
    const Rect box = pane.bounds();
    const double x = (box.right - box.left) / 2, y = (box.bottom - box.top) / 6;
    robot::drag(pane, {x + from.x, y + from.y}, {x + to.x, y + to.y});
    run_waiting();
}

}  // namespace

TEST_F(MirrorTool, MakesAMirrorThatFollowsItsSource) {
    // Two measures back; the left handle is drawn behind the first note.
    const Script pieces = [](EDLG dialog) {
        press(dialog, 9), press(dialog, 9);
        drag_in(dialog, 11, {-130, 4}, {-60, 4});
        pressing({}, "mirror")(dialog);
    };
    const Script cancelled = [](EDLG dialog) { press(dialog, kCancel); };
    EXPECT_EQ(open_at(1, 3, {pieces, cancelled}), "");
    EXPECT_THAT(open_at(1, 3, {pieces, pressing({20, 22}, "mirror-attributes")}), EndsWith("Create Mirror"));
    program.picture("mirror");
    EXPECT_THAT(steps_at(1, 3), ElementsAre(8, 9, 10, 11));

    // Both are edited again by the same click.
    const Script second_piece = [](EDLG dialog) {
        press(dialog, 4), press(dialog, 8), press(dialog, 10);
        press(dialog, kOK);
    };
    EXPECT_THAT(open_at(1, 3, {second_piece}), EndsWith("Edit Mirror"));
    EXPECT_EQ(steps_at(1, 3).size(), 5u);
    EXPECT_THAT(open_at(1, 3, {pressing({4, 5})}), EndsWith("Edit Mirror"));
    EXPECT_EQ(steps_at(1, 3).size(), 4u);

    const Script notes = [](EDLG dialog) {
        drag_in(dialog, 4, {-111, 38}, {-111, 38});
        pressing({}, "mirrored-notes")(dialog);
    };
    const Script beams = [](EDLG dialog) {
        drag_in(dialog, 4, {-122, 92}, {-122, 92});
        pressing({}, "mirrored-beams")(dialog);
    };
    EXPECT_THAT(open_at(1, 3, {pressing({23, 30, 32}), notes, beams}, kShift), EndsWith("Mirror Attributes"));
    EXPECT_EQ(steps_at(1, 3).size(), 1u);
    FRAMEATTS attributes;
    attributes.Load(GFHOLD(1, 3).frames[0]);
    EXPECT_TRUE(attributes.flags & kMirrorBeamChart);
}

TEST_F(MirrorTool, DragsMirrorsOfTheSelectionAndMakesPlaceholders) {
    select(1, 1, 1, 2);
    SetCurrentTool(TTID_Mirror);
    program.choose(command("miDM"));
    const Script octave_lower = pressing({}, "attributes-of-several");
    EXPECT_THAT(step([&] { robot::drag(view, at(1, 1), at(1, 3)); }, {octave_lower}),
                EndsWith("Create Mirrors"));
    EXPECT_EQ(steps_at(1, 3), steps_at(1, 1));
    EXPECT_EQ(steps_at(1, 4), steps_at(1, 2));
    program.choose(command("miDC"));

    const AlertRecorder alerts({2});
    EXPECT_THAT(open_at(2, 2, {pressing({6}, "placeholder")}), EndsWith("Create Placeholder"));
    const auto starts = [](int16_t staff) {
        FRAMESPEC first;
        first.LoadFrameSpec(GFHOLD(staff, 2).frames[0], 0);
        return first.start_offset();
    };
    EXPECT_EQ(starts(1), 2048);
    EXPECT_EQ(starts(2), 2048);
    program.picture("placeholders");
    EXPECT_THAT(open_at(2, 2, {[](EDLG dialog) { press(dialog, 17); }}), EndsWith("Edit Placeholder"));
    EXPECT_EQ(starts(2), 0);
}
