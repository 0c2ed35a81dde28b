#include <gmock/gmock.h>

#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/editing/current_region.h"
#include "app/settings/staves/tab_attributes_dialog.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/music_globals.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "app/tools/selection_table.h"
#include "app/tools/staves/staff_handles.h"
#include "app/tools/staves/style_bars.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/name_positions.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/undo/edits.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "support/support.h"
#include "tools/region_test.h"

using namespace platform;
using testing::ElementsAre;
using testing::EndsWith;
using Script = DialogScripts::Script;

namespace {

constexpr int16_t kOK = 1;

class StaffTool : public RegionTest {
protected:
    StaffTool() {
        write(
            "4/4 | | |\ntreble: 1g4 | 1g4 | 1a4 | 1b4\nalto: 1g3 | 1g3 | 1a3 | 1b3\nbass: 1g2 | 1c3 | 1d3 | "
            "1e3\n"
            "name 1 \"Flute\" \"Fl.\"\nname 2 \"Viola\" \"Va.\"\nbracket 1-3 \"Trio\" \"T.\"\nbreak 3\n"
            "distances 300 420\ntop 400");
        SetCurrentTool(TTID_Staff);
    }

    Point handle(StaffItem::Kind kind, int16_t number, int16_t system = 1) {
        run_waiting();
        view.page_cache();
        view.SyncMusicOrigin();
        for (const SELECTIONS& record : SelectTable().active())
            if (const StaffItem& item = ItemOf(record);
                item.kind == kind && item.number == number && item.system == system)
                return ToViewPoint(record.GetDevicePoint());
        ADD_FAILURE() << "no handle " << kind << " of " << number;
        return {};
    }
    std::string drag(Point from, double right, double down) {
        return step([&] { robot::drag(view, from, {from.x + right, from.y + down}); });
    }
    std::string choose_at(Point place, Command code, std::vector<Script> answers = {}) {
        return step([&] { robot::click(view, place, kControl), robot::choose_command(code); }, answers);
    }
    static std::vector<int> distances() {
        std::vector<int> separations;
        for (const INSTUSED& slot : IULIST(kScoreStaves)) separations.push_back(slot.separation.value);
        return separations;
    }

    const StWholeEdition whole_;
};

Script picture_then(const std::string& name, Script answer) {
    return [=](EDLG dialog) {
        answer(dialog);
        dialog.form()->picture().save(support::picture_path("dialog-of-" + name));
        press(dialog, kOK);
    };
}

}  // namespace

TEST_F(StaffTool, DragsStavesNamesAndBrackets) {
    program.picture("staff-tool");
    EXPECT_THAT(drag(handle(StaffItem::kStaff, 2), 0, 10), EndsWith("Move Staff"));
    EXPECT_THAT(distances(), ElementsAre(0, -340, -720));

    // The others stay where they are on the page.
    const int margin = SSPEC(1).topMargin, second_margin = SSPEC(2).topMargin;
    drag(handle(StaffItem::kStaff, 1), 0, 10);
    EXPECT_THAT(distances(), ElementsAre(0, -300, -680));
    EXPECT_EQ(SSPEC(1).topMargin, margin - 40);
    // So it is when another staff becomes the top one.
    drag(handle(StaffItem::kStaff, 2), 0, -85);
    EXPECT_THAT(distances(), ElementsAre(-40, 0, -720));
    EXPECT_EQ(SSPEC(1).topMargin, margin);
    EXPECT_EQ(SSPEC(2).topMargin, second_margin);
    EXPECT_THAT(step([&] { program.choose(command("stSt")); }), EndsWith("Sort Staves"));
    EXPECT_THAT(distances(), ElementsAre(0, -40, -720));

    EXPECT_THAT(drag(handle(StaffItem::kStaffName, 1), -5, 5), EndsWith("Move Name or Bracket"));
    const NAMEPOS moved(kFullNamePositionTag, 1);
    EXPECT_TRUE(moved.GetIndivPos());
    EXPECT_NEAR(moved.horzOffset, kStdStaffNamePosition.horzOffset - 20, 1);
    EXPECT_NEAR(moved.vertOffset, kStdStaffNamePosition.vertOffset - 20, 1);
    robot::click(view, handle(StaffItem::kStaffName, 1));
    EXPECT_EQ(step([&] { program.choose(command("stSC")); }), "") << "only styles are cleared";
    EXPECT_THAT(step([&] { program.press(kKeypadClearKey); }), EndsWith("Restore Default Position"));
    EXPECT_FALSE(NAMEPOS(kFullNamePositionTag, 1).GetIndivPos());

    const NEWGROUP before(kScoreStaves, 1);
    drag(handle(StaffItem::kBracketBottom, 1, 2), -3, 6);
    const NEWGROUP after(kScoreStaves, 1);
    EXPECT_NEAR(after.bracketHorz, before.bracketHorz - 12, 1);
    EXPECT_NEAR(after.bracketBottom, before.bracketBottom - 24, 1);
    EXPECT_EQ(after.bracketTop, before.bracketTop);
    program.picture("staff-tool-dragged");

    // The selection tool hands it over.
    const Point name = handle(StaffItem::kGroupName, 1);
    SetCurrentTool(TTID_Selection);
    robot::click(view, {name.x + 12, name.y});
    EXPECT_THAT(drag({name.x + 12, name.y}, 0, 25), EndsWith("Move Name or Bracket"));
    EXPECT_NEAR(NEWGROUP(kScoreStaves, 1).fullNameVert, -100, 1);
}

TEST_F(StaffTool, MovesTheWholeScrollViewWithItsTopStaff) {
    SetTmxView(kScrollingView);
    program.picture("staff-tool-in-scroll-view");
    const OVPU drop = GetScrollViewFirstStaffDrop();
    drag(handle(StaffItem::kStaff, 1, kScrollSystem), 0, 10);
    EXPECT_THAT(distances(), ElementsAre(0, -260, -680));
    EXPECT_EQ(GetScrollViewFirstStaffDrop(), drop + 40);
}

TEST_F(StaffTool, NudgesDeletesAndAddsStaves) {
    const Script first = [](EDLG dialog) { EXPECT_EQ(GetDlgItemText(dialog, 7), "Flute"); };
    EXPECT_EQ(step([&] { program.choose(command("stAt")); }, {picture_then("staff", first)}), "");
    robot::click(view, handle(StaffItem::kStaff, 2));
    robot::click(view, handle(StaffItem::kStaff, 3), kShift);
    EXPECT_THAT(step([&] { program.press(kUpKey); }), EndsWith("Nudge"));
    EXPECT_THAT(distances(), ElementsAre(0, -296, -716));

    EXPECT_THAT(choose_at(handle(StaffItem::kStaff, 2), command("xStx")), EndsWith("Delete Staff"));
    EXPECT_THAT(distances(), ElementsAre(0, -716));
    robot::click(view, handle(StaffItem::kStaff, 1));
    step([&] { program.press(kDeleteKey); });
    EXPECT_THAT(distances(), ElementsAre(0));
    robot::click(view, handle(StaffItem::kStaff, 3));
    EXPECT_EQ(step([&] { program.press(kDeleteKey); }), "") << "the last one stays";

    const Script two = [](EDLG dialog) { SetDlgItemText(dialog, 6, "2"); };
    const Script too_many = [](EDLG dialog) { SetDlgItemText(dialog, 6, "8"), press(dialog, kOK); };
    const auto with_option = [] { ClickTool(TTID_Staff, kOption, false); };
    EXPECT_THAT(step(with_option, {picture_then("new-staves", two)}), EndsWith("Add Staves"));
    EXPECT_EQ(CountInstruments(kScoreStaves), 3);
    EXPECT_EQ(step(with_option, {too_many}), "");
    step([] { ClickTool(TTID_Staff, 0, true); });
    EXPECT_EQ(CountInstruments(kScoreStaves), 4);
}

TEST_F(StaffTool, EditsAndRemovesGroups) {
    const Script braced = [](EDLG dialog) {
        SetTamsorPopupByIndex(dialog, 18, 2);
        SetTamsorPopupByIndex(dialog, 25, 3);
        press(dialog, 41);
    };
    EXPECT_THAT(choose_at(handle(StaffItem::kGroupName, 1), command("xGPe"), {picture_then("group", braced)}),
                EndsWith("Edit Staff Group"));
    const NEWGROUP group(kScoreStaves, 1);
    EXPECT_EQ(group.lastStaff, 2);
    EXPECT_EQ(group.bracketKind, kPianoBrace);
    EXPECT_EQ(group.GetBarlineStyle(), kBarlinesOnlyInGaps);
    EXPECT_THAT(choose_at(handle(StaffItem::kBracketTop, 1), command("xGBx")), EndsWith("Remove Bracket"));
    EXPECT_EQ(NEWGROUP(kScoreStaves, 1).bracketKind, kNoBracket);
    robot::click(view, handle(StaffItem::kGroupName, 1));
    step([&] { program.press(kDeleteKey); });
    EXPECT_FALSE(NEWGROUP().LoadNewGroup(kScoreStaves, 1));
}

TEST_F(StaffTool, ShowsStylesAsBars) {
    Edit edit(0);
    STAFFSTYLE slashes;
    slashes.SetStyleName("Slashes");
    slashes.SetAlternateNotationStuff(true, {.style = kSlashNotation});
    slashes.SaveStaffStyle(1);
    edit.end();
    program.choose(command("stSL")), program.choose(command("stSN"));
    const auto assigned = [](int16_t staff) { return STAFFSTYLE_ASSIGN_LIST(staff).count(); };

    robot::click(view, at(2, 2)), robot::click(view, at(2, 3), kShift);
    const Point inside = at(2, 3);
    EXPECT_THAT(step([&] {
                    robot::click(view, inside, kControl);
                    robot::choose_command(command("xSyS"));
                }),
                EndsWith("Apply Staff Style"));
    program.picture("style-bars");
    EXPECT_EQ(assigned(2), 1);
    Point bar = at(2, 3);
    while (!StyleBarsOnPage().At(ToEHPOINT(bar)) && bar.y > 0) --bar.y;
    robot::click(view, bar);
    EXPECT_THAT(step([&] { program.press(kDeleteKey); }), EndsWith("Clear Staff Styles"));
    EXPECT_EQ(assigned(2), 0);
    program.choose(command("stSN")), program.choose(command("stSL"));
}

TEST_F(StaffTool, EditsWhatTablatureShows) {
    STAFFSPEC staff(1);
    const Script fill = [](EDLG dialog) {
        SetDlgItemText(dialog, 7, "5"), SetDlgItemText(dialog, 8, "300");
        SetTamsorPopupByIndex(dialog, 10, 1), SetDlgItemText(dialog, 9, "-20");
        press(dialog, 13);
    };
    const DialogScripts scripts({picture_then("tablature", fill)});
    EXPECT_TRUE(TabAttributesDialog(nullptr, staff));
    EXPECT_EQ(staff.tab_default_fret(), 5);
    EXPECT_EQ(staff.tab_capo(), 255);
    EXPECT_EQ(staff.stemSettings & kTabShowsLetters, kTabShowsLetters);
}
