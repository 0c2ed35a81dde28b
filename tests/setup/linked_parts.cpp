#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/setup/parts/voicing_state.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/documents/document.h"
#include "engine/layout/update.h"
#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/part_specs.h"
#include "engine/score/pages/part_voicing.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/store/undo/undo_info.h"
#include "platform/controls/form.h"
#include "platform/controls/table.h"
#include "platform/drawing/images.h"
#include "platform/robot.h"
#include "support/edit_checks.h"
#include "support/program.h"
#include "support/score_text.h"
#include "support/support.h"

using namespace platform;

namespace {

// A trio with two parts: the first staff, and the other two.
class Parts : public testing::Test {
protected:
    Parts() {
        const StUndoOff off;
        Document::OpenDocument({}, kNewFromDefaultFile);
        support::Score(
            "4/4 | | | | | | | | |\n"
            "treble: 8c5 8d5 8e5 8f5 2g5 | | | | | | | | | 1c5\n"
            "treble: 1e4 | | | | | | | | | 4c4 4d4 4e4 4f4\n"
            "bass: 1c3 | | | | | | | | | 1c3",
            CurrOrvenaDocClass::CurrentOrvenaDocument);
        recalc(kScoreStaves);
        make_part(1, {1}), make_part(2, {2, 3});
    }

    static void make_part(int16_t part, const std::vector<int16_t>& staves) {
        KCPartDefinition{.order = uint16_t(part)}.SavePartDefinition(uint16_t(part));
        const StCurrentPart in_part(part);
        IULIST list;
        KCPartNode{.groups = {}, .staves = staves}.AddStavesToIUList(list);
        list.Save(kScoreStaves, false);
        recalc(kScoreStaves);
    }

    static std::vector<int16_t> widths(int16_t part) {
        const StCurrentPart in_part(part);
        std::vector<int16_t> all;
        for (int16_t measure = 1; measure <= CountMeasures(); ++measure) all.push_back(MSPEC(measure).width);
        return all;
    }

    static void click(EDLG dialog, int16_t item) { robot::click(*GetDlgItem(dialog, item)), run_waiting(); }
    static void click_row(EDLG dialog, int row) {
        TableControl& table = *item_as<TableControl>(dialog, 3);
        const Rect place = table.place_of({row, 0});
        robot::click(table.form(), {(place.left + place.right) / 2, (place.top + place.bottom) / 2});
        run_waiting();
    }

    support::Program program;
};

}  // namespace

TEST_F(Parts, AreSpacedWhereTheyAreTicked) {
    const std::string before = support::records_of_all_parts();
    const auto of_score = widths(0), of_first = widths(1), of_second = widths(2);
    int chosen = 0;
    const auto tick_second = [&](EDLG dialog) {
        click(dialog, 5), click_row(dialog, 2), click(dialog, 8);
        dialog.form()->picture().save(support::picture_path("space-parts"));
    };
    const DialogScripts scripts({
        [&](EDLG dialog) { tick_second(dialog), click(dialog, 2); },
        [&](EDLG dialog) { tick_second(dialog), click(dialog, 1); },
        [&](EDLG dialog) { click(dialog, 6), click(dialog, 9), click(dialog, 1); },
        [&](EDLG dialog) { chosen = IsRadioButtonChecked(dialog, 9), click(dialog, 2); },
    });
    const int32_t space = command("MSpS");
    program.choose(space);
    EXPECT_EQ(support::records_of_all_parts(), before);

    program.choose(space);
    EXPECT_EQ(widths(0), of_score);
    EXPECT_EQ(widths(1), of_first);
    EXPECT_NE(widths(2), of_second);
    program.choose(command("undo"));
    EXPECT_EQ(support::records_of_all_parts(), before);

    program.choose(space);
    EXPECT_EQ(widths(0), of_score);
    const StCurrentPart first(1);
    EXPECT_EQ(MSPEC(1).positioning(), kPositionNew);
    program.choose(space);
    EXPECT_TRUE(chosen);
}

TEST_F(Parts, BarNoteEntryWhileTheyShowSingleVoices) {
    SetCurrentTool(TTID_SimpleEntry);
    SetCurrentOrvenaPart(2, true);
    const DialogScripts scripts({[&](EDLG dialog) {
        click(dialog, 5), click(dialog, 35), click(dialog, 12), click(dialog, 18);
        dialog.form()->picture().save(support::picture_path("part-voicing"));
        click(dialog, 1);
    }});
    EXPECT_TRUE(DoPartVoicingDialog(3));
    EXPECT_EQ(gDefaultMainTool, TTID_Selection);
    KCPartVoicing voicing;
    ASSERT_TRUE(voicing.LoadPartVoicing(3));
    EXPECT_EQ(voicing.voicingFlags, 0x0001 | 0x0004 | 24 | 0x0080 | 0x2000);
    EXPECT_TRUE(GetPartVoicingIsActive());
    SetCurrentOrvenaPart(0, true);
    EXPECT_FALSE(GetPartVoicingIsActive());
}
