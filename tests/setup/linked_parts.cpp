#include <gmock/gmock.h>

#include <chrono>
#include <thread>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/setup/parts/part_preferences.h"
#include "app/setup/parts/saving_parts.h"
#include "app/setup/parts/voicing_state.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/documents/document.h"
#include "engine/files/document_saving.h"
#include "engine/layout/pages/linked_parts.h"
#include "engine/layout/update.h"
#include "engine/records/tags.h"
#include "engine/reports/page.h"
#include "engine/score/entries/entry.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/part_specs.h"
#include "engine/score/pages/part_voicing.h"
#include "engine/score/pages/systems.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/store/undo/undo_info.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/form.h"
#include "platform/controls/table.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "support/edit_checks.h"
#include "support/program.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"
#include "texts/29800-linked-parts.h"

using namespace platform;

namespace {

// A trio with eight empty measures, and two parts: the first staff, and the other two under a brace.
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
        InitializeScorePart({});
        recalc(kScoreStaves);
        without_parts = support::records_of_all_parts();
        EXPECT_TRUE(SaveLinkedPartSpecs(two_parts()));
    }

    static KCPartSpec new_part(const KCPartNode& node) {
        KCPartSpec spec;
        spec.part = spec.InitializeNewPart();
        spec.nodes = {node};
        return spec;
    }
    static std::vector<KCPartSpec> two_parts() {
        KCPartNodeGroup piano;
        piano.group.firstStaff = 2, piano.group.lastStaff = 3;
        piano.group.bracketKind = kPianoBrace;
        return {new_part({{}, {1}}), new_part({{piano}, {2, 3}})};
    }

    // Its systems by their measures, its multimeasure rests and its staves.
    static std::string layout(int16_t part, const std::string& picture = {}) {
        const StPartAtWork at_work(part);
        std::string text;
        SSPEC system;
        for (int16_t i = 1; system.Load(i); ++i)
            text += std::to_string(system.startMeasure) + '-' + std::to_string(system.endMeasure - 1) + ' ';
        for (int16_t measure = 0; MULTIMEASREST::Sweep(measure);)
            text += "rest " + std::to_string(measure) + '-' +
                    std::to_string(MULTIMEASREST(measure).endMeasure - 1) + ' ';
        for (const INSTUSED& slot : IULIST(kScoreStaves))
            text += std::to_string(slot.staff) + '@' + std::to_string(slot.separation.value) + ' ';
        if (!picture.empty()) {
            EPage page;
            const StCurrentEPage current(page);
            const support::StPaperLook look;
            EXPECT_TRUE(support::draw_page(page, 1, 60, picture));
        }
        return text;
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
    std::string without_parts;
};

}  // namespace

TEST_F(Parts, HaveTheirOwnPagesAlsoInTheirFile) {
    const std::string first = layout(1, "part-of-one-staff"), second = layout(2, "part-of-two-staves");
    EXPECT_EQ(first, "1-10 rest 2-9 1@0 ");
    EXPECT_EQ(second, "1-10 rest 2-9 2@0 3@-240 ");
    EXPECT_THAT(layout(0, "score-with-parts"), testing::Not(testing::HasSubstr("rest")));

    HENTRY note(1);
    note.notes[0].tcd = pitch_code(pitch_step(note.notes[0].tcd) + 5, 0);
    note.SaveEntry();
    ORVENAFILE file(program.home() / "parts.tqs");
    ASSERT_EQ(SaveMusicFileCopy(file), 0);
    ASSERT_TRUE(Document::OpenDocument(file, kOpenFile));
    EXPECT_EQ(layout(1, "part-from-file"), first);
    EXPECT_EQ(layout(2), second);
    SetCurrentOrvenaPart(2, true);
    program.picture("part-in-window");
}

TEST_F(Parts, LeaveNothingWhenTheyGoAndComeBackWhole) {
    const std::string with_parts = support::records_of_all_parts();
    Edit edit(kUndoChangeParts);
    RemoveAllParts();
    edit.end();
    EXPECT_EQ(support::records_of_all_parts(), without_parts);
    program.choose(command("undo"));
    EXPECT_EQ(support::records_of_all_parts(), with_parts);
}

TEST_F(Parts, FollowTheirList) {
    std::vector<KCPartSpec> specs = LoadLinkedPartSpecs(false);
    std::swap(specs[0], specs[1]);
    specs[0].nodes = {{specs[0].nodes[0].groups, {3}}, {{}, {1}}};
    ASSERT_TRUE(SaveLinkedPartSpecs(specs));
    EXPECT_THAT(layout(2), testing::EndsWith("3@0 1@-324 "));
    EXPECT_EQ(LoadLinkedPartSpecs(true)[0].part, 2);

    specs.resize(1);
    ASSERT_TRUE(SaveLinkedPartSpecs(specs));
    EXPECT_EQ(KCPartDefinition::CountParts(), 1);
    EXPECT_EQ(layout(1), "");
    specs.resize(513, specs[0]);
    EXPECT_FALSE(SaveLinkedPartSpecs(specs));
}

TEST_F(Parts, StayAsTheyWereWhenOneIsCancelled) {
    std::vector<KCPartSpec> specs = LoadLinkedPartSpecs(false);
    for (const KCPartSpec& spec : two_parts()) specs.insert(specs.begin(), spec);
    const std::string before = support::records_of_all_parts();
    std::this_thread::sleep_for(std::chrono::milliseconds(220));  // keys are looked at five times a second
    robot::press_key(kEscapeKey);
    EXPECT_FALSE(SaveLinkedPartSpecs(specs));
    EXPECT_EQ(support::records_of_all_parts(), before);
}

TEST_F(Parts, AreLaidOutAsAPersonPrefers) {
    const DialogScripts scripts({[&](EDLG dialog) {
        click(dialog, 8), click(dialog, 12);
        robot::press_key('A', kCommand), robot::type(U"2"), run_waiting();
        dialog.form()->picture().save(support::picture_path("new-parts"));
        click(dialog, 1);
    }});
    ASSERT_TRUE(DoNewPartPrefsDialog());
    std::vector<KCPartSpec> specs = LoadLinkedPartSpecs(false);
    specs[1].flags |= kPartTakesPreferences;
    ASSERT_TRUE(SaveLinkedPartSpecs(specs));
    EXPECT_THAT(layout(1), testing::StartsWith("1-10 "));
    EXPECT_THAT(layout(2), testing::StartsWith("1-9 10-10 rest 2-9 "));
    EXPECT_EQ(widths(2), widths(0));
}

TEST_F(Parts, AreSpacedWhereTheyAreTicked) {
    for (const int16_t part : {0, 1, 2}) {
        const StUndoOff off;
        const StCurrentPart in_part(part);
        MSPEC wide(1);
        wide.width = 900;
        wide.SaveMSPEC();
        recalc(kScoreStaves);
    }
    const std::string before = support::records_of_all_parts();
    const auto of_score = widths(0), of_first = widths(1), of_second = widths(2);
    int chosen = 0;
    const auto tick_second = [&](EDLG dialog) {
        click(dialog, 5), click_row(dialog, 2), click(dialog, 7);
        dialog.form()->picture().save(support::picture_path("space-parts"));
    };
    const DialogScripts scripts({
        [&](EDLG dialog) { tick_second(dialog), click(dialog, 2); },
        [&](EDLG dialog) { tick_second(dialog), click(dialog, 1); },
        [&](EDLG dialog) { click(dialog, 5), click(dialog, 1); },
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
    EXPECT_EQ(support::records_of_all_parts(), before) << "none was ticked";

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
