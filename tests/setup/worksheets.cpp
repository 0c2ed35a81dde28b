#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/list_boxes.h"
#include "app/dialogs/items/popups.h"
#include "app/setup/worksheets/answers_dialog.h"
#include "app/setup/worksheets/conflicts.h"
#include "app/setup/worksheets/worksheet_page.h"
#include "app/shell/commands/menu_bar.h"
#include "app/shell/documents/document.h"
#include "engine/files/document_saving.h"
#include "engine/files/worksheet_text.h"
#include "engine/records/entry_flags.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/utility/message_box.h"
#include "platform/controls/form.h"
#include "platform/controls/table.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/files/resources.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/score_text.h"
#include "support/support.h"

using namespace platform;

namespace {

constexpr int16_t kOk = 1, kCancel = 2;
constexpr int16_t kIsWorksheet = 2, kQuestion = 6, kType = 10, kCorrect = 12, kEditAnswers = 13, kPlays = 15;
constexpr int16_t kLists = 5, kSaveList = 6, kSaveListAs = 7, kDeleteList = 8, kAnswers = 10, kMoveUp = 11,
                  kMoveDown = 12, kAddAnswer = 13, kDeleteAnswer = 14, kListName = 6;
constexpr int kMultipleChoice = 3;

class Worksheets : public testing::Test {
protected:
    Worksheets() {
        Document::OpenDocument({}, kNewFromDefaultFile);
        SetWorksheetsAnswerList({});
    }

    // What a person does in a sheet with the page alone; answers what OK and Cancel do.
    int in_page(const std::function<void(EDLG)>& acts, std::vector<DialogScripts::Script> next = {}) {
        KCTmxPropertySheet sheet(20010);
        KCWorksheetsOptionsPage own;
        own.LoadSettings();
        sheet.AddPage(&own);
        page = &own;
        next.insert(next.begin(), acts);
        const DialogScripts scripts(next);
        return sheet.DoModal();
    }

    // With its menu, which would else be offered first.
    static void be_a_worksheet() {
        gIsWorksheetsFile = true, PackGlobals();
        AddWorksheetsMenu();
    }

    static void click(EDLG dialog, int16_t item) { robot::click(*GetDlgItem(dialog, item)), run_waiting(); }
    static void picture(EDLG dialog, const std::string& name) {
        run_waiting();
        dialog.form()->picture().save(support::picture_path("worksheet-" + name));
    }
    static void choose(EDLG dialog, int16_t item, int entry) {
        SetDlgFocus(dialog, item);
        for (int i = GetTamsorPopupIndex(dialog, item); i < entry; ++i) robot::press_key(kDownKey);
        run_waiting();
    }
    static void add_answer(EDLG dialog, std::u32string_view text) {
        click(dialog, kAddAnswer);
        robot::press_key('A', kCommand), robot::type(text), run_waiting();
    }
    static void click_answer(EDLG dialog, int row) {
        TableControl& table = *item_as<TableControl>(dialog, kAnswers);
        const Rect place = table.place_of({row, 0});
        robot::click(table.form(), {(place.left + place.right) / 2, (place.top + place.bottom) / 2});
        run_waiting();
    }
    static std::string answers(EDLG dialog) {
        TableControl& table = *item_as<TableControl>(dialog, kAnswers);
        std::string all;
        for (int row = 0; table.in_sight(row); ++row) all += table.cell_text({row, 0}) + ';';
        return all;
    }

    support::Program program;
    AddedResources sheets{support::pack_resources("tests/dialogs/resources")};
    KCWorksheetsOptionsPage* page = nullptr;
};

}  // namespace

TEST_F(Worksheets, AreMadeInTheirPageAndKeptInTheirFile) {
    const auto ask = [&](EDLG dialog) {
        click(dialog, page->at(kIsWorksheet));
        click(dialog, page->at(kQuestion));
        robot::type(U"a < b & c"), run_waiting();
        choose(dialog, page->at(kType), kMultipleChoice);
        choose(dialog, page->at(kPlays), 4);
        picture(dialog, "page");
        click(dialog, kOk);
    };
    const auto add_menu = [](EDLG dialog) { picture(dialog, "menu"), click(dialog, kOk); };
    const auto answer = [](EDLG dialog) {
        add_answer(dialog, U"a = 1"), add_answer(dialog, U"b"), add_answer(dialog, U"<c>");
        click_answer(dialog, 1);
        picture(dialog, "answers");
        click(dialog, kOk);
    };
    EXPECT_EQ(in_page(ask, {add_menu, answer}), 1);
    program.picture("worksheet-menu-in-bar");
    EXPECT_TRUE(gIsWorksheetsFile);

    ORVENAFILE file(program.home() / "question.tqs");
    ASSERT_EQ(SaveMusicFileCopy(file), 0);
    program.choose(command("undo"));
    EXPECT_FALSE(gIsWorksheetsFile || DocHasWorksheetsData());
    SetWorksheetsAnswerList({});
    ASSERT_TRUE(Document::OpenDocument(file, kOpenFile));
    const auto look = [&](EDLG dialog) {
        EXPECT_TRUE(page->IsCheckboxChecked(kIsWorksheet));
        EXPECT_EQ(page->GetDlgItemText(kQuestion), "a < b & c");
        EXPECT_EQ(GetTamsorPopupString(dialog, page->at(kCorrect)), "b");
        EXPECT_EQ(GetTamsorPopupItemString(dialog, page->at(kCorrect), 3), "<c>");
        EXPECT_EQ(GetTamsorPopupIndex(dialog, page->at(kPlays)), 4);
        click(dialog, kCancel);
    };
    EXPECT_EQ(in_page(look), 0);
}

TEST_F(Worksheets, TakeTheirAnswersFromSavedLists) {
    WorksheetsAnswers{.name = "Clefs", .answers = {"treble", "alto", "bass"}}.SaveToFile(
        WorksheetsAnswerFile());
    WorksheetsAnswers{.name = "Empty"}.SaveToFile(WorksheetsAnswerFile());
    SetWorksheetsAnswerList({.correct = "no", .answers = {"yes", "no"}});

    const AlertRecorder alerts({kOkAnswer, kNoButtonAnswer, kCancelAnswer});
    const auto save_as = [](EDLG dialog) {
        for (const std::u32string_view name : {U"Cl]efs", U"CLEFS", U"Yes or No"}) {
            robot::press_key('A', kCommand), robot::type(name), run_waiting();
            picture(dialog, "name-of-answers"), click(dialog, kOk);
        }
    };
    const auto edit = [](EDLG dialog) {
        EXPECT_FALSE(IsDlgItemEnabled(dialog, kSaveList));
        click(dialog, kMoveUp), click(dialog, kMoveUp);
        EXPECT_EQ(answers(dialog), "no;yes;");
        click(dialog, kSaveListAs);
        EXPECT_EQ(GetListBoxString(dialog, kLists, GetListBoxSelection(dialog, kLists)), "Yes or No");

        SetDlgFocus(dialog, kLists), robot::press_key(kUpKey), robot::press_key(kUpKey), run_waiting();
        EXPECT_EQ(answers(dialog), "treble;alto;bass;");
        click_answer(dialog, 0), click(dialog, kDeleteAnswer);
        click(dialog, kMoveDown), click(dialog, kSaveList);
        add_answer(dialog, U"tenor"), click_answer(dialog, 1);
        picture(dialog, "saved-answers");
        click(dialog, kOk);  // whether to save "tenor" is asked, and cancelled
        ASSERT_TRUE(dialog.window());
        click(dialog, kSaveList), click(dialog, kOk);
    };
    const DialogScripts person({edit, save_as});
    EXPECT_EQ(MultChoiceDialog().DoModal(), 1);
    EXPECT_EQ(alerts.alerts.size(), 3u);
    EXPECT_EQ(GetWorksheetsAnswerList().correct, "alto");
    std::string file;
    EXPECT_FALSE(read_file(WorksheetsAnswerFile().GetFSSpec(), file));
    EXPECT_EQ(file,
              "[Yes or No]\r\nanswer1=no\r\nanswer2=yes\r\n\r\n"
              "[Clefs]\r\nanswer1=bass\r\nanswer2=alto\r\nanswer3=tenor\r\n\r\n");
}

TEST_F(Worksheets, TellWhenAListCantBeSaved) {
    refuse_file_step = [](FileStep, const FilePath&) {
        return std::make_error_code(std::errc::no_space_on_device);
    };
    const AlertRecorder alerts;
    const DialogScripts person(
        {[](EDLG dialog) { click(dialog, kSaveListAs); },
         [](EDLG dialog) { robot::type(U"Clefs"), run_waiting(), click(dialog, kOk); }});
    MultChoiceDialog().DoModal();
    refuse_file_step = {};
    ASSERT_EQ(alerts.alerts.size(), 1u);
    EXPECT_THAT(alerts.alerts[0].explanation, testing::HasSubstr("answers.txt"));
}

TEST_F(Worksheets, TellWhatTheyCantHold) {
    const struct {
        const char *layer_4, *told;
        bool hides_note;
    } cases[] = {
        {"3:2/8(8c5 8d5 8e5) 2.c5", "", false},
        {"5:4/16(16c5 16d5 16e5 16f5 16g5) 2.c5", "tuplets other than triplets", false},
        {"1c5 {4a4 4g4 2f4}", "second voice", false},
        {"1c5", "hidden notes", true},
    };
    be_a_worksheet();
    for (const auto& [layer_4, told, hides_note] : cases) {
        support::Score(
            "4/4 |\ntreble: 5:4/16(16c4 16d4 16e4 16f4 16g4) 2.c4\n  layer 4: " + std::string(layer_4),
            CurrOrvenaDocClass::CurrentOrvenaDocument);
        if (hides_note) {
            HENTRY note(1);
            note.flags |= kIgnoredEntry;
            note.SaveEntry();
        }
        std::string text;
        in_page([](EDLG dialog) { click(dialog, kOk); }, {[&](EDLG dialog) {
                    text = GetDlgItemText(dialog, 4);
                    picture(dialog, "conflict");
                    click(dialog, kOk);
                }});
        EXPECT_THAT(text, testing::HasSubstr(told));
        EXPECT_EQ(text.empty(), !*told) << text;
    }
    const DialogScripts person(
        {[](EDLG dialog) { picture(dialog, "conflict-to-avoid"), click(dialog, kOk); }});
    EXPECT_TRUE(ShowWorksheetsConflictToAvoid(kOtherTuplets));
}

TEST_F(Worksheets, RefuseWhatTheirTextCantHold) {
    AlertRecorder alerts;
    be_a_worksheet();
    const auto ask = [&](EDLG dialog) {
        for (const std::u32string_view question : {U"</question>", U"<answer12>", U"<b>"}) {
            click(dialog, page->at(kQuestion));
            robot::press_key('A', kCommand), robot::type(question), run_waiting();
            click(dialog, kOk);
        }
    };
    EXPECT_EQ(in_page(ask), 1);
    EXPECT_EQ(alerts.alerts.size(), 2u);
    EXPECT_THAT(GetWorksheetsDataAsXML(), testing::HasSubstr("<question><b></question>"));

    // A longer one comes from files alone.
    SetWorksheetsDataAsXML(std::string(kLongestWorksheet + 1, 'x'));
    ORVENAFILE file(program.home() / "long.tqs");
    ASSERT_EQ(SaveMusicFileCopy(file), 0);
    ASSERT_TRUE(Document::OpenDocument(file, kOpenFile));
    EXPECT_FALSE(DocHasWorksheetsData());
    ASSERT_EQ(alerts.alerts.size(), 3u);
    EXPECT_THAT(alerts.alerts.back().text, testing::HasSubstr("long.tqs"));
}
