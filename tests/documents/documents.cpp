// Documents from New to Quit, through the menus and keys of the whole program.
#include <gmock/gmock.h>

#include <filesystem>
#include <thread>

#include "app/documents/opening.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/program_options.h"
#include "engine/files/text_form/text_form.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/store/open_documents.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_object.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/files/file_dialogs.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "platform/windows/windows.h"
#include "support/program.h"
#include "support/records.h"

namespace {

namespace fs = std::filesystem;
using platform::AlertRecorder;
using platform::command;
using platform::FileStep;
using platform::kCommand;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr int kYes = 1, kCancel = 2, kNo = 3;  // the buttons of all questions here
constexpr int kMeasuresOfNewScore = 32;

class Documents : public testing::Test {
protected:
    Documents() {
        platform::replace_file_dialogs([this](const platform::FileQuestion& question) {
            asked.push_back(question);
            platform::FileAnswer answer;
            if (!picked.empty()) answer.files = {program.home() / picked};
            return answer;
        });
    }
    ~Documents() override {
        platform::replace_file_dialogs({});
        platform::refuse_file_step = {};
    }

    static Document& top() { return GetTopDocumentWindow()->document(); }

    // From front to back, with a star for the modified mark.
    static std::vector<std::string> titles() {
        std::vector<std::string> all;
        for (const DocumentWindow* each : DocumentWindow::all())
            all.push_back(each->window().title() + (each->window().modified() ? "*" : ""));
        return all;
    }

    static void add_measure() {
        StartTamsorEdit(0, false, kNoTool, nullptr, 0, "Add Measure");
        MSPEC(1).CreateMSPEC();
        EndTamsorEdit();
        NewUpdateMusicView(kUpdateNow);
    }

    void save_as(const std::string& name) {
        picked = name;
        program.choose(command("svas"));
    }
    void open(const std::string& name) {
        picked = name;
        program.press('O', kCommand);
    }
    void new_saved_as(const std::string& name) {
        program.press('N', kCommand);
        save_as(name);
    }

    std::string bytes_of(const std::string& name) const {
        std::string bytes;
        platform::read_file(program.home() / name, bytes);
        return bytes;
    }
    std::vector<std::string> files() const {
        std::vector<std::string> names;
        for (const auto& entry : fs::directory_iterator(program.home()))
            if (entry.is_regular_file()) names.push_back(entry.path().filename());
        std::ranges::sort(names);
        return names;
    }
    static void refuse(FileStep refused) {
        platform::refuse_file_step = [refused](FileStep step, const fs::path& path) {
            const bool fails = step == refused && path.string().find("/home/") != std::string::npos;
            return fails ? make_error_code(std::errc::no_space_on_device) : std::error_code();
        };
    }

    support::Program program;
    AlertRecorder unexpected;
    std::string picked;  // in file dialogs; empty cancels
    std::vector<platform::FileQuestion> asked;

    void TearDown() override {
        for (const platform::Alert& alert : unexpected.alerts) ADD_FAILURE() << alert.text;
    }
};

TEST_F(Documents, ANewScoreIsSavedClosedAndOpenedAsItWas) {
    EXPECT_EQ(program.state_of(command("save")), "dim");
    program.press('N', kCommand);
    program.picture("first-new-score");
    const std::string untitled = top().GetDescriptor();
    EXPECT_THAT(untitled, testing::StartsWith("Untitled "));
    EXPECT_THAT(titles(), ElementsAre(untitled));
    EXPECT_EQ(CountMeasures(), kMeasuresOfNewScore);
    EXPECT_EQ(CountPages(), 1);
    EXPECT_EQ(support::lost_records(), "");

    add_measure();
    EXPECT_THAT(titles(), ElementsAre(untitled + "*"));
    picked = "Op. 5";
    program.press('S', kCommand);
    EXPECT_EQ(asked.at(0).name, untitled + ".tqs");
    EXPECT_THAT(titles(), ElementsAre("Op. 5.tqs"));
    const std::string saved = support::all_records();

    program.press('Z', kCommand);
    EXPECT_THAT(titles(), ElementsAre("Op. 5.tqs*"));
    program.choose(command("redo"));
    program.press('W', kCommand);
    EXPECT_THAT(titles(), IsEmpty());
    EXPECT_EQ(GetNextOrvenaDocument(0), 0);

    open("Op. 5.tqs");
    EXPECT_THAT(titles(), ElementsAre("Op. 5.tqs"));
    EXPECT_EQ(support::all_records(), saved);
}

TEST_F(Documents, WindowsOfOneScoreAreNumberedAndCloseWithoutAQuestion) {
    new_saved_as("a");
    program.choose(command("NWin"));
    DocumentWindow* second = GetSelectedDocumentWindow();
    open("a.tqs");
    add_measure();
    EXPECT_THAT(titles(), ElementsAre("a.tqs:3*", "a.tqs:2*", "a.tqs:1*"));
    platform::run_waiting();
    program.picture("three-windows");

    second->window().close();
    EXPECT_THAT(titles(), ElementsAre("a.tqs:2*", "a.tqs:1*"));
    program.press('W', kCommand);
    EXPECT_THAT(titles(), ElementsAre("a.tqs*"));
    EXPECT_EQ(GetSelectedDocumentWindow(), GetTopDocumentWindow());
    EXPECT_EQ(CountMeasures(), kMeasuresOfNewScore + 1);
}

TEST_F(Documents, ScoresOfOneNameTellTheirFolders) {
    const std::string home = program.home().string();
    fs::create_directory(program.home() / "b");
    new_saved_as("a");
    new_saved_as("b/a");
    EXPECT_THAT(titles(), ElementsAre("a.tqs (" + home + "/b)", "a.tqs (" + home + ")"));
    program.press('W', kCommand);
    EXPECT_THAT(titles(), ElementsAre("a.tqs"));
}

TEST_F(Documents, RevertGoesBackToTheFileOrLeavesAllAsItIs) {
    new_saved_as("a");
    program.choose(command("NWin"));
    EXPECT_EQ(program.state_of(command("rvrt")), "dim");
    add_measure();
    AlertRecorder person({kCancel, kYes, kYes, 0});
    program.choose(command("rvrt"));
    EXPECT_EQ(CountMeasures(), kMeasuresOfNewScore + 1);
    program.choose(command("rvrt"));
    EXPECT_EQ(CountMeasures(), kMeasuresOfNewScore);
    EXPECT_THAT(titles(), ElementsAre("a.tqs:2", "a.tqs:1"));
    EXPECT_EQ(program.state_of(command("undo")), "dim");

    add_measure();
    fs::resize_file(program.home() / "a.tqs", 900);
    program.choose(command("rvrt"));
    EXPECT_EQ(person.alerts.size(), 4u);
    EXPECT_EQ(CountMeasures(), kMeasuresOfNewScore + 1);
    EXPECT_THAT(titles(), ElementsAre("a.tqs:2*", "a.tqs:1*"));
}

TEST_F(Documents, ChangesAreLostOnlyWhenThePersonSaysSo) {
    const struct {
        int answer;
        std::optional<FileStep> failing;
        bool closes, written;
    } kCases[] = {
        {kYes, {}, true, true},
        {kNo, {}, true, false},
        {kCancel, {}, false, false},
        {kYes, FileStep::kWrite, false, false},
        {kYes, FileStep::kRename, false, false},
    };
    MakeBackupAtSave = false;
    for (const uint16_t key : {'W', 'Q'})
        for (const auto& [answer, failing, closes, written] : kCases) {
            SCOPED_TRACE(testing::Message() << char(key) << answer << failing.has_value());
            new_saved_as("a");
            const std::string before = bytes_of("a.tqs");
            add_measure();
            if (failing) refuse(*failing);
            AlertRecorder person({answer});
            program.press(key, kCommand);
            platform::refuse_file_step = {};

            EXPECT_EQ(person.alerts.size(), failing ? 2u : 1u);
            EXPECT_EQ(titles(), closes ? std::vector<std::string>() : std::vector<std::string>{"a.tqs*"});
            EXPECT_EQ(platform::quitting(), closes && key == 'Q');
            EXPECT_EQ(bytes_of("a.tqs") != before, written);
            EXPECT_THAT(files(), ElementsAre("a.tqs"));
            fs::remove(program.home() / "a.tqs");
            program.restart();
            MakeBackupAtSave = false;
        }
}

TEST_F(Documents, QuittingReviewsSeveralChangedScoresAndStopsAtACancel) {
    for (const char* name : {"c", "b", "a"}) {
        new_saved_as(name);
        add_measure();
    }
    program.press('N', kCommand);
    add_measure();
    const std::string untitled = titles().front();
    new_saved_as("unchanged");
    picked.clear();
    AlertRecorder person({kYes, kYes, /**/ kYes, kNo, kYes, kCancel, /**/ kNo});

    program.press('Q', kCommand);  // no name is given
    EXPECT_THAT(person.alerts.at(0).text, HasSubstr("4 documents"));
    EXPECT_THAT(titles(), ElementsAre(untitled, "unchanged.tqs", "a.tqs*", "b.tqs*", "c.tqs*"));

    program.press('Q', kCommand);
    EXPECT_THAT(titles(), ElementsAre("b.tqs*", "unchanged.tqs", "c.tqs*"));
    EXPECT_EQ(CurrOrvenaDocClass::CurrentOrvenaDocument, top().number());
    EXPECT_FALSE(platform::quitting());

    program.press('Q', kCommand);
    EXPECT_TRUE(platform::quitting());
    EXPECT_EQ(person.alerts.size(), 7u);
}

TEST_F(Documents, AFileThatCannotBeReadGivesOneMessageAndLeavesNothingOpen) {
    new_saved_as("a");
    const std::string whole = bytes_of("a.tqs");
    std::string flipped = whole;
    flipped[whole.size() / 2] ^= 0x55;
    platform::replace_file(program.home() / "cut.tqs", whole.substr(0, whole.size() / 2));
    platform::replace_file(program.home() / "flipped.tqs", flipped);
    platform::replace_file(program.home() / "letter.tqs", "Dear reader");
    for (const std::string name : {"cut.tqs", "flipped.tqs", "letter.tqs", "missing.tqs"}) {
        AlertRecorder person;
        open(name);
        ASSERT_EQ(person.alerts.size(), 1u) << name;
        EXPECT_THAT(person.alerts[0].text, HasSubstr(name));
        EXPECT_THAT(titles(), ElementsAre("a.tqs"));
        EXPECT_EQ(CurrOrvenaDocClass::CurrentOrvenaDocument, top().number());
        EXPECT_EQ(GetNextOrvenaDocument(top().number()), 0);
    }
}

TEST_F(Documents, WithoutASoundDefaultFileANewScoreHasTheBuiltInDefaults) {
    program.choose(command("NewE"));
    const std::string built_in = support::all_records();
    EXPECT_EQ(support::lost_records(), "");
    new_saved_as("a");
    ComponentFilesFolder = program.home();
    ComponentFilesFolderEnabled = true;
    AlertRecorder person;

    Document::OpenDocument({}, kNewFromDefaultFile);
    platform::run_waiting();
    EXPECT_EQ(support::all_records(), built_in);
    EXPECT_THAT(person.alerts, IsEmpty());

    const std::string whole = bytes_of("a.tqs");
    platform::replace_file(program.home() / GetDefaultFileName(), whole.substr(0, whole.size() * 3 / 4));
    program.press('N', kCommand);
    EXPECT_EQ(support::all_records(), built_in);
    EXPECT_EQ(person.alerts.size(), 1u);
    EXPECT_FALSE(top().IsModified());
}

TEST_F(Documents, AnOldTextDocumentIsSavedUnderANameOfItsOwn) {
    program.press('N', kCommand);
    ORVENAFILE text(program.home() / "old.txt");
    ASSERT_EQ(text.OpenOrvenaFile(EFILE_WRITE), 0);
    ASSERT_EQ(WriteOXF(text, false, false), 0);
    ASSERT_EQ(text.CloseOrvenaFile(), 0);
    std::string old = bytes_of("old.txt");
    constexpr size_t kForm = 7;
    old[kForm] = 't';
    ASSERT_FALSE(platform::replace_file(text.GetFullPath(), old));
    program.press('W', kCommand);

    open("old.txt");
    EXPECT_THAT(titles(), ElementsAre(testing::MatchesRegex("Untitled .*\\*")));
    EXPECT_EQ(CountMeasures(), kMeasuresOfNewScore);
    picked = "new";
    program.press('S', kCommand);
    EXPECT_EQ(asked.back().name, "old.tqs");
    EXPECT_THAT(titles(), ElementsAre("new.tqs"));
    EXPECT_EQ(bytes_of("old.txt"), old);
}

TEST_F(Documents, ATemplateOpensAsAnUntitledCopy) {
    new_saved_as("a");
    const Document* copy = Document::OpenDocument(top().file(), kOpenFile, {.as_template = true});
    EXPECT_THAT(titles(), ElementsAre(testing::MatchesRegex("Untitled [0-9]+"), "a.tqs"));
    EXPECT_FALSE(copy->file().IsSpecified(true));
}

TEST_F(Documents, SavingKeepsTheVersionBeforeAndFollowsARenamedFile) {
    new_saved_as("a");
    const std::string first = bytes_of("a.tqs");
    fs::rename(program.home() / "a.tqs", program.home() / "b.tqs");
    top().SynchronizeFile();
    add_measure();
    program.press('S', kCommand);
    EXPECT_THAT(titles(), ElementsAre("b.tqs"));
    EXPECT_THAT(files(), ElementsAre("b (before last save).tqs", "b.tqs"));
    EXPECT_EQ(bytes_of("b (before last save).tqs"), first);

    // The next save would replace what somebody did in there.
    const std::string backup = "b (before last save).tqs";
    Document* opened = Document::OpenDocument(ORVENAFILE(program.home() / backup), kOpenFile);
    EXPECT_FALSE(opened->IsModified());
    picked.clear();
    EXPECT_FALSE(opened->DoSave());
    EXPECT_EQ(asked.back().name, "b.tqs");
    EXPECT_EQ(asked.back().folder, program.home());
    opened->Close();

    fs::remove(program.home() / "b.tqs");
    top().SynchronizeFile();
    asked.clear();
    program.press('S', kCommand);
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0].name, "b.tqs");
    EXPECT_EQ(asked[0].folder, program.home());
}

TEST_F(Documents, OnAFullDiskTheVersionBeforeGivesWayToTheNewOne) {
    new_saved_as("a");
    add_measure();
    program.press('S', kCommand);
    const std::string before = bytes_of("a.tqs");
    const fs::path backup = program.home() / "a (before last save).tqs";
    platform::refuse_file_step = [&](FileStep step, const fs::path& path) {
        const bool full =
            step == FileStep::kWrite && path.parent_path() == program.home() && fs::exists(backup);
        return full ? make_error_code(std::errc::no_space_on_device) : std::error_code();
    };
    add_measure();
    AlertRecorder person;
    program.press('S', kCommand);
    platform::refuse_file_step = {};
    EXPECT_THAT(titles(), ElementsAre("a.tqs"));
    EXPECT_THAT(files(), ElementsAre("a.tqs"));
    EXPECT_NE(bytes_of("a.tqs"), before);
    ASSERT_EQ(person.alerts.size(), 1u);
    EXPECT_THAT(person.alerts[0].text, HasSubstr("No backup"));
}

TEST_F(Documents, AScoreThatASyncProgramPutsAwayIsNotFollowed) {
    new_saved_as("a");
    const fs::path name = program.home() / "a.tqs", archive = program.home() / ".versions" / "a.tqs";
    fs::create_directory(archive.parent_path());
    const std::string old = bytes_of("a.tqs");
    fs::rename(name, archive);
    top().SynchronizeFile();
    EXPECT_EQ(top().file().GetFullPath(), name);

    // In sight, but only until the next version comes
    fs::rename(archive, program.home() / "old.tqs");
    std::thread sync([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        platform::replace_file(name, old);
    });
    top().SynchronizeFile();
    sync.join();
    EXPECT_EQ(top().file().GetFullPath(), name);
}

TEST_F(Documents, SavingReplacesNobodysWorkUnasked) {
    new_saved_as("a");
    const fs::path moved = program.home() / "elsewhere" / "a.tqs";
    fs::create_directory(moved.parent_path());
    fs::rename(program.home() / "a.tqs", moved);
    fs::permissions(moved, fs::perms::owner_read | fs::perms::owner_write);
    AlertRecorder alerts({kCancel, kYes, kYes});
    EXPECT_TRUE(top().DoSave());
    EXPECT_EQ(fs::status(moved.parent_path() / "a (before last save).tqs").permissions(),
              fs::status(moved).permissions());

    // As on a share that was away for a while.
    const fs::file_time_type saved_at = fs::last_write_time(moved);
    platform::replace_file(moved, bytes_of("elsewhere/a.tqs"));
    fs::last_write_time(moved, saved_at);
    EXPECT_TRUE(top().DoSave());

    platform::replace_file(moved, "of another program");
    EXPECT_FALSE(top().DoSave());
    EXPECT_EQ(bytes_of("elsewhere/a.tqs"), "of another program");
    EXPECT_TRUE(top().DoSave());

    const std::string saved = bytes_of("elsewhere/a.tqs");
    new_saved_as("elsewhere/a.tqs");
    EXPECT_EQ(bytes_of("elsewhere/a.tqs"), saved);
    EXPECT_FALSE(top().file().IsSpecified(true));
}

}  // namespace
