#include <gmock/gmock.h>

#include <fstream>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/settings/config_file.h"
#include "app/setup/assessment/assessment_wizard.h"
#include "app/setup/assessment/practice_dialogs.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/open_requests.h"
#include "engine/files/document_saving.h"
#include "engine/score/pitch/key.h"
#include "engine/store/open_documents.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/controls/table.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/files/file_dialogs.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/look.h"
#include "platform/windows/view.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_text.h"
#include "support/support.h"

using namespace platform;

namespace {

constexpr int16_t kNext = 1, kCancel = 2, kBack = 3;

std::string shown(const KCExerciseTreeItem& item) {
    std::string text = item.label;
    for (const auto& child : item.children) text += (&child == &item.children[0] ? "(" : " ") + shown(*child);
    return item.children.empty() ? text : text + ')';
}

class Exercises : public testing::Test {
protected:
    // With a small library, and a list of instruments.
    Exercises() {
        Document::OpenDocument({}, kNewFromDefaultFile);
        write("assessed.txt",
              "[void]\nName=Nobody\nBPXTPA=1\n[1]\nName=Flute\nInst=Flute\nBPXTPA=1\n"
              "[2]\nName=Clarinet\nInst=ClarinetBb\nBPXTPA=1\n[3]\nName=Piano\nInst=Piano\n");
        write("Exercises.cfg",
              "[Library]\nC=Not an exercise\n[scale]\nC=Scales, Major (easy), One octave\n"
              "[minor]\nC=Scales, Minor, One octave\nK=1\nT=1\n[clap]\nC=Rhythms, Clapping\nR=1\n"
              "[about]\nC=About\nD=1\n[../scale]\nC=Away\n");
        for (const char* name : {"scale.tqs", "minor.tqs", "clap.tqs", "about.tqs"})
            write_score(name, "4/4 |\ntreble: 4c4 4d4 4e4 4f4 | 4g4 4a4 4b4 4c5");
    }
    ~Exercises() override { replace_file_dialogs({}); }

    void write(const std::string& name, const std::string& text) const {
        std::ofstream(program.home() / name) << text;
    }
    void write_score(const std::string& name, const std::string& music) const {
        support::Score(music, CurrOrvenaDocClass::CurrentOrvenaDocument);
        ORVENAFILE file(program.home() / name);
        ASSERT_EQ(SaveMusicFileCopy(file), 0);
    }

    static void click(EDLG dialog, int16_t item) { robot::click(*GetDlgItem(dialog, item)), run_waiting(); }
    static void click(EDLG dialog, int16_t item, double part_of_width) {
        const View& tiles = *item_as<DrawnControl>(dialog, item)->view();
        robot::click(tiles, {part_of_width * tiles.width(), tiles.height() / 2});
        run_waiting();
    }
    // Of a tree that is open down to it.
    static void click_row(EDLG dialog, int16_t tree, int row) {
        TableControl& table = *item_as<TableControl>(dialog, tree);
        const Rect place = table.place_of({row, 0});
        robot::click(table.form(), {place.right - 5, (place.top + place.bottom) / 2});
        run_waiting();
    }
    static void open_row(EDLG dialog, int16_t tree, int row) {
        click_row(dialog, tree, row);
        robot::press_key(kRightKey), run_waiting();
    }
    // In light and dark. It must fit on a small screen, below its title.
    static void picture(EDLG dialog, const std::string& name) {
        for (const bool dark : {true, false}) {
            set_dark(dark), run_waiting();
            const Image image = dialog.form()->picture();
            image.save(support::picture_path("assessment-" + name + (dark ? "-dark" : "")));
            EXPECT_TRUE(image.width() <= 1366 && image.height() <= 768 - 60)
                << name << ": " << image.width() << " x " << image.height();
        }
    }

    support::Program program;
    AlertRecorder told;
};

class Assessment : public Exercises {
protected:
    Assessment() {
        Document::OpenDocument({}, kNewFromDefaultFile);
        before_ = support::all_records();
    }
    // Nothing of a preview or of the wizard's pages stays behind.
    ~Assessment() override {
        EXPECT_EQ(GetNextOrvenaDocument(CurrOrvenaDocClass::CurrentOrvenaDocument), 0);
        EXPECT_TRUE(support::all_records() == before_);
    }

    void choose_clarinet(EDLG dialog) const {
        SetDlgFocus(dialog, wizard.file_info.at(12));
        robot::press_key(kDownKey), robot::press_key(kDownKey), run_waiting();
    }
    std::string text_of(EDLG dialog, const KCWizardPage& page, int16_t item) const {
        return GetDlgItemText(dialog, page.at(item));
    }

    const AssessedInstruments instruments{Brightplay::HFile(program.home() / "assessed.txt"),
                                          GetComponentHFile(kInstrumentsFileName)};
    TPAWizardDialog wizard{instruments, program.home()};

private:
    std::string before_;
};

}  // namespace

TEST_F(Exercises, StandInATreeAsTheirListSays) {
    const struct {
        const char *list, *tree;
    } cases[] = {
        {"[first]\nC=A", ""},
        {"[0]\n[a]\nC=Scales,Major,Scale 1\n[b]\nC=Scales,Minor,Scale 1",
         "(Scales(Major(Scale 1) Minor(Scale 1)))"},
        {"[0]\n[a]\nC=,A\n[b]\nC=void\n[c]\nT=1\n[d]\nC=A,,B", "(A)"},
        {"[0]\n[a]\nC=  A b ,c\n[A]\nC=A b ,C", "(A b (c C))"},
    };
    for (const auto& [list, tree] : cases) {
        write("Exercises.cfg", list);
        KCExerciseTreeList library;
        library.Load(program.home());
        EXPECT_EQ(shown(library.root), tree);
    }

    write("Exercises.cfg", "[0]\n[a]\nC=Old)er(s) (x), Major (easy),Scale (1)\nK=0x10\n");
    KCExerciseTreeList library;
    library.Load(program.home());
    const KCExercise exercise(*library.root.children[0]->children[0]->children[0]);
    EXPECT_EQ(exercise.display_name, "Older  - Major  - Scale (1)");
    EXPECT_EQ(exercise.key, linear_key(kMinor, 0));
}

TEST_F(Exercises, NameTheirKeys) {
    std::string names;
    for (const int mode : {kMajor, kMinor})
        for (int accidentals = -8; accidentals <= 7; accidentals += 3)
            names += NameOfExerciseKey(linear_key(mode, accidentals)) + ';';
    EXPECT_EQ(names,
              ";D flat major;B flat major;G major;E major;C sharp major;"
              ";B flat minor;G minor;E minor;C sharp minor;A sharp minor;");
}

TEST_F(Exercises, ThatAreLessonsArePassedOver) {
    write("old", "[Lesson 1]\nkey=1\n");
    write_score("scale.tqs", "4/4\ntreble: 1c4");
    BeginWork({program.home() / "old", program.home() / "scale.tqs"});
    run_waiting();
    EXPECT_EQ(GetCurrentOrvenaDocumentName(), "scale.tqs");
    EXPECT_TRUE(told.alerts.empty());
}

TEST_F(Assessment, AsksForANewPiece) {
    const DialogScripts person({[&](EDLG dialog) {
        click(dialog, kNext);  // without an instrument
        choose_clarinet(dialog);
        click(dialog, wizard.file_info.at(3)), robot::type(U"Étude"), run_waiting();
        picture(dialog, "start");
        click(dialog, kNext);

        const TPAWizardTimeAndKeyPage& keys = wizard.time_and_key;
        EXPECT_THAT(text_of(dialog, keys, 17), testing::HasSubstr("C major"));
        SetDlgFocus(dialog, keys.at(6)), robot::press_key(kDownKey), run_waiting();
        EXPECT_THAT(text_of(dialog, keys, 17), testing::HasSubstr("A minor"));
        click(dialog, keys.at(3), 0.35);  // 3/4
        picture(dialog, "time-and-key");
        click(dialog, kNext);

        const TPAWizardPickupPage& pickup = wizard.pickup;
        click(dialog, pickup.at(3));
        click(dialog, pickup.at(7));
        robot::press_key('A', kCommand), robot::type(U"10"), run_waiting();
        click(dialog, kNext);  // too slow
        robot::type(U"96"), run_waiting();
        picture(dialog, "tempo");
        click(dialog, kNext);
        picture(dialog, "format");
        click(dialog, kNext);
    }});
    EXPECT_TRUE(wizard.DoModal());
    EXPECT_EQ(told.alerts.size(), 2u);
    EXPECT_EQ(wizard.file_info.texts().title, "Étude");
    EXPECT_EQ(wizard.time_and_key.metre.type, kMetre3_4);
    EXPECT_EQ(wizard.time_and_key.key.key, linear_key(kMinor, 2));
    EXPECT_TRUE(wizard.pickup.pickup.on);
    EXPECT_EQ(wizard.pickup.tempo.beats_per_minute, 96);
}

TEST_F(Assessment, TakesAnExerciseOfTheLibrary) {
    const DialogScripts person({[&](EDLG dialog) {
        const TPAWizardSelectExercise& exercises = wizard.select_exercise;
        choose_clarinet(dialog);
        click(dialog, wizard.file_info.at(15));
        picture(dialog, "start-with-exercise");
        click(dialog, kNext);
        EXPECT_FALSE(IsDlgItemEnabled(dialog, kNext));
        picture(dialog, "no-exercise");

        enum Row { kScales, kMajor, kMajorScale, kMinor, kMinorScale, kRhythms, kClapping, kAbout, kAway };
        open_row(dialog, exercises.at(2), kRhythms);
        click_row(dialog, exercises.at(2), kAbout);
        EXPECT_FALSE(IsDlgItemEnabled(dialog, kNext));
        click_row(dialog, exercises.at(2), kAway);
        click(dialog, kNext);
        EXPECT_EQ(told.alerts.size(), 1u);
        click_row(dialog, exercises.at(2), kClapping);
        click(dialog, kNext);
        EXPECT_EQ(wizard.GetActivePage(), &wizard.format);
        click(dialog, kBack);
        EXPECT_EQ(wizard.GetActivePage(), &wizard.select_exercise);

        for (const int group : {kScales, kMajor}) open_row(dialog, exercises.at(2), group);
        click_row(dialog, exercises.at(2), kMajorScale);
        picture(dialog, "exercise");
        click(dialog, kNext);
        const TPAWizardKeyArtic& playing = wizard.key_and_articulation;
        EXPECT_EQ(text_of(dialog, playing, 2), "Scales - Major  - One octave, D major");
        click(dialog, playing.at(6), 0.25);
        picture(dialog, "articulation");
        click(dialog, kBack), click(dialog, kNext);
        EXPECT_EQ(wizard.exercise->articulation, 2);

        click(dialog, kBack);
        open_row(dialog, exercises.at(2), kMinor), click_row(dialog, exercises.at(2), kMinorScale);
        click(dialog, kNext);
        EXPECT_THAT(text_of(dialog, playing, 2), testing::EndsWith(", B minor"));
        picture(dialog, "tuplet-articulation");
        click(dialog, kNext), click(dialog, kNext);
    }});
    EXPECT_TRUE(wizard.DoModal());
    EXPECT_EQ(wizard.exercise->name, "minor");
    EXPECT_EQ(wizard.exercise->articulation, KCExercise::kFirstTupletPattern);
}

TEST_F(Assessment, TakesADocumentThatExists) {
    FileAnswer answer;
    replace_file_dialogs([&](const FileQuestion&) { return answer; });
    const DialogScripts person({[&](EDLG dialog) {
        choose_clarinet(dialog);
        click(dialog, wizard.file_info.at(16));
        click(dialog, kNext);
        EXPECT_EQ(wizard.GetActivePage(), &wizard.file_info);
        answer.files = {program.home() / "scale.tqs"};
        click(dialog, kNext);
        EXPECT_EQ(wizard.GetActivePage(), &wizard.format);
        click(dialog, wizard.format.at(29));
        picture(dialog, "format-of-document");
        click(dialog, kNext);
    }});
    EXPECT_TRUE(wizard.DoModal());
    EXPECT_EQ(wizard.file_info.document.CopyFileName(), "scale.tqs");
    EXPECT_TRUE(wizard.format.keep_layout);
}

TEST_F(Exercises, AreSavedWithAnAccompaniment) {
    replace_file_dialogs(
        [&](const FileQuestion&) { return FileAnswer{.files = {program.home() / "piano.tqs"}}; });
    write_score("piano.tqs", "4/4\ntreble: 1c4");
    const DialogScripts person({[](EDLG dialog) {
                                    picture(dialog, "notice");
                                    click(dialog, 3), click(dialog, kCancel);
                                },
                                [](EDLG dialog) { click(dialog, 3), click(dialog, 1); },
                                [](EDLG dialog) {
                                    click(dialog, 4);
                                    EXPECT_EQ(GetDlgItemText(dialog, 5), "piano.tqs");
                                    picture(dialog, "accompaniment");
                                    click(dialog, 1);
                                }});
    BrightplayAccompSplashDialog().DoModal();
    EXPECT_TRUE(BrightplayAccompSplashDialog::showDialog);
    BrightplayAccompSplashDialog().DoModal();
    EXPECT_FALSE(BrightplayAccompSplashDialog::showDialog);
    KCSaveAsBPXExercise saving;
    EXPECT_TRUE(saving.DoModal() && saving.has_accompaniment);
}
