#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/editing/measures/measures.h"
#include "app/settings/config_file.h"
#include "app/setup/wizard/instruments_page.h"
#include "app/setup/wizard/wizard_commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/open_requests.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/program_options.h"
#include "engine/files/document_saving.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pages/pages.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/caret_commands.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/text/file_info.h"
#include "engine/text/staff_names.h"
#include "engine/utility/files/file_types.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/files/file_dialogs.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/look.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_text.h"
#include "support/support.h"

using namespace platform;

namespace {

class Wizard : public testing::Test {
protected:
    ~Wizard() override { replace_file_dialogs({}); }

    static void write(std::u32string_view text) { robot::type(text), run_waiting(); }
    static void picture(EDLG dialog, const std::string& name) {
        for (const bool dark : {true, false}) {
            set_dark(dark), run_waiting();
            dialog.form()->picture().save(support::picture_path("wizard-" + name + (dark ? "-dark" : "")));
        }
    }
    // Without the empty measures at the ends of its lines.
    static std::string music() {
        std::string text = support::Score::text();
        for (size_t at; (at = text.find(" |\n")) != text.npos;) text.erase(at, 2);
        return text;
    }
    static std::string staff_names() {
        std::string names;
        for (int16_t slot = 1; slot <= CountInstruments(kScoreStaves); ++slot)
            names += GetStaffNameBySlot(kScoreStaves, slot, {.or_default = false}) + ';';
        return names;
    }

    support::Program program;
    AlertRecorder told;
};

}  // namespace

TEST_F(Wizard, AFirstVisitByKeysAlone) {
    const DialogScripts person({[&](EDLG dialog) {
        write(U"Étude"), program.type("Tab Tab"), write(U"Ann Other");
        program.type("Tab Tab Tab"), write(U" 2026"), program.type("Tab Down");
        picture(dialog, "1"), program.press(kReturnKey);
        program.type("Down Down Down Down Down Tab Tab"), program.press(kSpaceKey);
        picture(dialog, "2"), program.type("Tab"), program.press(kReturnKey);
        program.type("Left Left Tab Down Down Down Tab Tab"), program.press(kSpaceKey);
        program.type("Tab Tab Tab Tab"), write(U"96");
        picture(dialog, "3"), robot::press_key(kReturnKey);
    }});
    BeginWork({});
    run_waiting();
    ASSERT_EQ(DocumentWindow::CountDocumentWindows(), 1);
    EXPECT_EQ(GetFileInfoString(kCaretTitle), "Étude");
    EXPECT_EQ(GetFileInfoString(kCaretCopyright), "© 2026");
    EXPECT_EQ(PAGESPEC(1).pageHeight, 3368);
    EXPECT_EQ(uDefTempo.beatsPerMinute, 96);
    EXPECT_EQ(CountMeasures(), 31);
    const std::string empty = music();

    program.type("#5 B E G B");
    program.picture("wizard-score");
    EXPECT_THAT(music(), testing::StartsWith("3/4 Eb"));
    EXPECT_THAT(music(), testing::HasSubstr("treble: 4bb4 | 4eb5 4g5 4bb5\nbass:"));
    std::string step;
    for (int undone = 0; undone < 4; ++undone) program.press('Z', kCommand);
    EXPECT_FALSE(GetUndoString(step)) << step;
    EXPECT_EQ(music(), empty);
    EXPECT_THAT(told.alerts, testing::IsEmpty());
}

TEST_F(Wizard, ThatIsCancelledLeavesNoDocumentAndChangesNone) {
    const DialogScripts person({[](EDLG) { robot::press_key(kEscapeKey); },
                                [&](EDLG) {
                                    write(U"Этюд \U0001F3B9"), program.type("Tab Tab Tab Tab Tab Tab"),
                                        program.press(kReturnKey);
                                    program.press(kReturnKey);
                                    robot::press_key(kEscapeKey);
                                }});
    BeginWork({});
    run_waiting();
    EXPECT_EQ(GetNextOrvenaDocument(0), 0);

    program.choose(command("NewD"));
    const std::string before = support::all_records();
    program.choose(command("NewW"));
    EXPECT_EQ(told.alerts.size(), 2u);  // the piano that no font has
    EXPECT_TRUE(support::all_records() == before);
    EXPECT_EQ(CountDirtyDocuments(), 0);
}

TEST_F(Wizard, KeepsTheScoreOrderUntilAnInstrumentIsMoved) {
    const InstrumentCatalogue catalogue(GetComponentHFile(kInstrumentsFileName));
    SetupWizardInstruments page(catalogue, 0);
    KCWizardSheet wizard(0);
    wizard.AddPage(&page);
    program.choose(command("NewD"));
    const DialogScripts person({[&](EDLG dialog) {
        constexpr int16_t kAdd = 5, kRemove = 7, kMoveDown = 9, kScoreOrder = 10;
        const auto after = [&](int16_t button) {
            press(dialog, page.at(button));
            std::string ids;
            for (const TGroupPart& part : page.chosen()) ids += part.id + ' ';
            return ids;
        };
        program.type("Down Down Down"), after(kAdd), program.type("Up Up");
        EXPECT_EQ(after(kAdd), "Horn Violin ");
        EXPECT_EQ(after(kMoveDown), "Violin Horn ");
        program.type("Up");
        EXPECT_EQ(after(kAdd), "Violin Horn Piccolo ");
        EXPECT_EQ(after(kRemove), "Violin Horn ");
        EXPECT_EQ(after(kScoreOrder), "Horn Violin ");
        press(dialog, 2);
    }});
    EXPECT_FALSE(wizard.DoModal());
}

TEST_F(Wizard, NamesAFileThatIsMissing) {
    std::filesystem::copy(GetComponentHFile("default.ttm").GetFSSpec(), program.home());
    ComponentFilesFolder = program.home(), ComponentFilesFolderEnabled = true;
    program.choose(command("NewW"));
    ASSERT_EQ(told.alerts.size(), 1u);
    EXPECT_THAT(told.alerts[0].text, testing::HasSubstr("instrument.txt"));
}

TEST_F(Wizard, AsksATemplateForItsSettingsAndAddsInstrumentsUpToEightStaves) {
    replace_file_dialogs(
        [](const FileQuestion& asked) { return FileAnswer{.files = {asked.folder / "Wind Quintet.ttm"}}; });
    const DialogScripts person({[&](EDLG) {
                                    program.type("Right Right Alt+K Up Alt+M"), write(U"0");
                                    program.press(kReturnKey), write(U"8");
                                    robot::press_key(kReturnKey);
                                },
                                [&](EDLG) {
                                    const auto press_button = [&] { program.press(kSpaceKey); };
                                    program.type("Down Down Down Tab Tab"), press_button();
                                    program.type("Shift+Tab Shift+Tab Up Up Tab Tab"), press_button(),
                                        press_button();
                                    press_button();
                                    program.type("Tab"), robot::press_key(kReturnKey);
                                }});
    program.choose(command("NewD"));
    SetCurrentTool(TTID_Selection);
    program.choose(command("NewT"));
    program.type("#5 G");
    EXPECT_THAT(music(), testing::HasSubstr("treble: 4g4"));
    EXPECT_THAT(music(), testing::StartsWith("6/8 G\n"));
    EXPECT_EQ(CountMeasures(), 8);
    EXPECT_EQ(LoadPreferenceEntry(file_type("alis"), 5000),
              "");  // nobody opens and saves the template itself

    const std::string before = support::all_records();
    DoInstSetupWizard(2);
    EXPECT_THAT(staff_names(), testing::StartsWith("Flute;Horn in F 1;Horn in F 2;Violin;Oboe;"));
    EXPECT_EQ(told.alerts.size(), 2u);  // no measures, and a ninth staff
    program.picture("wizard-added");
    program.choose(command("undo"));
    EXPECT_TRUE(support::all_records() == before);
}

TEST_F(Wizard, LeavesATemplateItsKeysAndMetresUntilOthersAreChosen) {
    program.choose(command("NewD"));
    ORVENAFILE file(program.home() / "own.tqs");
    {
        const support::Score own("3/4 Eb | | 5/4 G |\ntreble: 4e4 4e4 4e4 | 2.f4 | 4g4 1g4",
                                 CurrOrvenaDocClass::CurrentOrvenaDocument);
        ASSERT_TRUE(MMInsertMeasures(1400, 3, false));  // more than a new score can have
        ASSERT_EQ(SaveMusicFileCopy(file), 0);
    }
    const std::string before = music();
    replace_file_dialogs(
        [&](const FileQuestion&) { return FileAnswer{.files = {program.home() / "own.tqs"}}; });
    const DialogScripts person({[](EDLG) { robot::press_key(kReturnKey); },
                                [&](EDLG) { program.type("Right"), robot::press_key(kReturnKey); }});
    program.choose(command("NewT"));
    EXPECT_EQ(music(), before);
    program.choose(command("NewT"));
    EXPECT_THAT(music(), testing::StartsWith("4/4 Eb | | |"));
    EXPECT_GT(CountMeasures(), 1000);
}
