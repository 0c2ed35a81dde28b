// From the start to the end: what keeps a person's work safe meanwhile, and the real program as a process.
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <cstdlib>
#include <fstream>
#include <set>

#include "app/shell/current_tool.h"
#include "app/shell/documents/auto_backup.h"
#include "app/shell/documents/document_copies.h"
#include "app/shell/documents/recovery.h"
#include "app/shell/life/open_requests.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/program_options.h"
#include "app/shell/life/run.h"
#include "app/shell/life/start_up.h"
#include "app/shell/life/temporary_space.h"
#include "app/shell/music_view.h"
#include "engine/utility/asks.h"
#include "engine/utility/exceptions.h"
#include "engine/utility/files/file_types.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/main_window.h"
#include "platform/windows/view.h"
#include "platform/windows/windows.h"
#include "shell/scores.h"
#include "support/program.h"
#include "support/records.h"

namespace {

namespace fs = std::filesystem;
using platform::AlertRecorder;
using platform::FilePath;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::MatchesRegex;

std::set<std::string> names_in(const FilePath& folder) {
    std::set<std::string> names;
    for (const auto& entry : fs::directory_iterator(folder))
        if (is_whole_document(entry.path())) names.insert(entry.path().filename());
    return names;
}

// The real program, in the folders of the test.
class Process {
public:
    explicit Process(const FilePath& file) {
        std::string program = platform::program_folder() / "quillet", argument = file;
        char* const arguments[] = {program.data(), argument.data(), nullptr};
        if (posix_spawn(&id_, arguments[0], nullptr, nullptr, arguments, environ) != 0)
            throw std::runtime_error(program);
    }
    ~Process() {
        if (id_) end(SIGKILL);
    }

    // Its exit status; -1 when it had none. Without a signal it is to end by itself.
    int end(int signal = 0) {
        int status = -1;
        kill(id_, signal);
        happens([&] { return !id_ || (waitpid(id_, &status, WNOHANG) == id_ && !(id_ = 0)); });
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

private:
    pid_t id_ = 0;
};

class Lifetime : public testing::Test {
protected:
    static bool gets_opened(const FilePath& file) {
        return happens([&] { return LoadPreferenceEntry(file_type("alis"), 5000) == file; });
    }

    Document& open(const FilePath& file) { return *Document::OpenDocument(ORVENAFILE(file), kOpenFile); }

    // On a slow machine events come while a document is still being opened.
    static bool is_busy() { return platform::in_the_middle_of_something(); }

    void begin_work() {
        TamsorStartupAction = kStartWithDefaultDocument;
        BeginWork({});
        platform::run_waiting();
    }

    support::Program program;
};

TEST_F(Lifetime, ASecondStartHandsOverItsFilesAlsoAfterACrash) {
    const FilePath one = write_score(program.home() / "one.tqs"),
                   two = write_score(program.home() / "two.tqs");
    {
        Process killed(two);
        ASSERT_TRUE(gets_opened(two));
    }
    Process first(one);
    ASSERT_TRUE(gets_opened(one));
    EXPECT_EQ(Process(two).end(), 0);
    EXPECT_TRUE(gets_opened(two));

    setenv("DISPLAY", "elsewhere:1", true);
    Process on_other_display(one);
    EXPECT_TRUE(gets_opened(one));
    EXPECT_EQ(first.end(SIGTERM), 0);
    setenv("DISPLAY", "elsewhere:1.0", true);
    EXPECT_EQ(Process(two).end(), 0);
    EXPECT_EQ(on_other_display.end(SIGTERM), 0);
    unsetenv("DISPLAY");
    EXPECT_THAT(names_in(GetAutoSaveFolder()), IsEmpty());
}

TEST_F(Lifetime, ASignalAsksNothingAndTheNextStartOffersTheChangesOnce) {
    const FilePath changed = write_score(program.home() / "changed.tqs"),
                   clean = write_score(program.home() / "clean.tqs");
    const AlertRecorder told;
    platform::Timer person([] {
        if (Document::all().size() != 2 || GetCurrentDocument()->IsModified() || is_busy()) return;
        change(*GetCurrentDocument());
        SetCurrentTool(TTID_Text);
        platform::robot::click(GetCurrentDocument()->front_window().GetMusicView(), {200, 100}, 0, 2);
        platform::robot::type(U"Dear singers");
        ShowPageMargins = true;
        raise(SIGTERM);
    });
    person.repeat(10);
    program.restart([&] { EXPECT_EQ(RunProgram({clean, changed}), 0); });
    person.stop();
    EXPECT_THAT(told.alerts, IsEmpty());
    EXPECT_TRUE(ShowPageMargins);

    begin_work();
    ASSERT_EQ(Document::all().size(), 1);
    const Document& recovered = *GetCurrentDocument();
    EXPECT_EQ(recovered.GetDescriptor(), "changed (recovered).tqs");
    EXPECT_TRUE(recovered.IsModified() && !recovered.file().IsSpecified(true));
    EXPECT_EQ(CountMeasures(), 2);
    EXPECT_THAT(support::all_records(), testing::HasSubstr("Dear singers"));

    program.restart();
    begin_work();
    EXPECT_EQ(told.alerts.size(), 1);
    EXPECT_THAT(GetCurrentDocument()->GetDescriptor(), testing::StartsWith("Untitled"));
    program.picture("shell-first-score");
}

void lose_x_connection() {
    using Handler = int (*)(void* display);
    const auto set = reinterpret_cast<Handler (*)(Handler)>(dlsym(RTLD_DEFAULT, "XSetIOErrorHandler"));
    set(nullptr)(nullptr);  // the one that was set last
}

void lose_wayland_connection_of_theme() {
    using Log = void (*)(const char* domain, int level, const char* format, ...);
    constexpr int kMessage = 1 << 5;
    reinterpret_cast<Log>(dlsym(RTLD_DEFAULT, "g_log"))("Gdk", kMessage,
                                                        "Lost connection to Wayland compositor.");
    _exit(EXIT_FAILURE);
}

// The toolkit calls exit() then; libraries of a desktop's theme hear of it first.
TEST_F(Lifetime, WhenTheDisplayGoesAwayChangesGetTheirCopies) {
    const FilePath song = write_score(program.home() / "song.tqs");
    fs::permissions(song, fs::perms(0600));
    for (void (*const lose_display)() :
         {+[] { std::exit(0); }, lose_x_connection, lose_wayland_connection_of_theme}) {
        const auto work = [&] {
            platform::Timer person([lose_display] {
                if (!GetCurrentDocument() || is_busy()) return;
                change(*GetCurrentDocument());
                lose_display();
            });
            person.repeat(10);
            RunProgram({song});
        };
        // A forked process has none of the program's threads.
        program.restart([&] { EXPECT_EXIT(work(), testing::ExitedWithCode(EXIT_FAILURE), ""); });
        EXPECT_THAT(names_in(GetAutoSaveFolder()), ElementsAre("song (recovered).tqs"));
        const FilePath copy = GetAutoSaveFolder() / "song (recovered).tqs";
        EXPECT_EQ(fs::status(copy).permissions(), fs::perms(0600)) << "as private as the original";
        fs::remove(copy);
    }
}

TEST_F(Lifetime, TheEndOfTheSessionIsAskedAboutOnce) {
    constexpr int kSave = 1, kCancel = 2, kDontSave = 3;
    const FilePath song = write_score(program.home() / "song.tqs");
    const struct {
        int answer;
        bool edits_on, ends, recovered;
    } cases[] = {{kCancel, false, false, true},
                 {kSave, false, true, false},
                 {kDontSave, false, true, false},
                 {kDontSave, true, true, true}};
    for (const auto& [answer, edits_on, ends, recovered] : cases) {
        SCOPED_TRACE(testing::Message() << answer << edits_on);
        AlertRecorder person({answer});
        platform::Timer desktop([&] {
            if (!GetCurrentDocument() || GetCurrentDocument()->IsModified() || is_busy()) return;
            desktop.stop();
            change(*GetCurrentDocument());
            EXPECT_EQ(platform::MainWindow::the()->on_end_of_session(), ends);
            if (edits_on) change(*GetCurrentDocument());
            raise(SIGTERM);
        });
        desktop.repeat(10);
        program.restart([&] { EXPECT_EQ(RunProgram({song}), 0); });
        EXPECT_EQ(person.alerts.size(), 1);
        EXPECT_EQ(names_in(GetAutoSaveFolder()).size(), recovered ? 1 : 0);
        fs::remove(GetAutoSaveFolder() / "song (recovered).tqs");
    }
}

TEST_F(Lifetime, AFatalErrorLeavesACopyOfEachChangedDocumentWithoutTheHalfEdit) {
    change(open(write_score(program.home() / "one" / "song.tqs")));
    change(open(write_score(program.home() / "two" / "song.tqs")));
    const auto die_in_an_edit = [] {
        StartTamsorEdit(0);
        MSPEC(1).CreateMSPEC();
        DeathAlert(367, 14);
    };
    const int measures = CountMeasures();
    EXPECT_EXIT(die_in_an_edit(), testing::ExitedWithCode(EXIT_FAILURE), "temporary files");
    Document::CloseAll();
    EXPECT_THAT(names_in(GetAutoSaveFolder()), ElementsAre("song (recovered) 2.tqs", "song (recovered).tqs"));
    Document& recovered = open(GetAutoSaveFolder() / "song (recovered) 2.tqs");
    EXPECT_EQ(CountMeasures(), measures);
    change(recovered);
    EXPECT_TRUE(WriteRecoveryCopies());
    EXPECT_THAT(names_in(GetAutoSaveFolder()), testing::Contains("song (recovered) 3.tqs"));

    Document::CloseAll();
    change(open(program.home() / "one" / "song.tqs"));
    platform::refuse_file_step = [full = GetAutoSaveFolder()](platform::FileStep, const FilePath& path) {
        return path.parent_path() == full ? make_error_code(std::errc::no_space_on_device)
                                          : std::error_code();
    };
    EXPECT_TRUE(WriteRecoveryCopies());
    platform::refuse_file_step = {};
    EXPECT_THAT(names_in(program.home() / "one"), ElementsAre("song (recovered).tqs", "song.tqs"));
}

TEST_F(Lifetime, ProgramsThatEndTogetherLeaveACopyEachAndNoEmptyFile) {
    change(open(write_score(program.home() / "song.tqs")));
    bool alone = true;
    platform::refuse_file_step = [&alone](platform::FileStep step, const FilePath&) {
        if (step == platform::FileStep::kWrite && std::exchange(alone, false)) {
            EXPECT_TRUE(WriteRecoveryCopies()) << "as the program on the other display";
        }
        return std::error_code();
    };
    EXPECT_TRUE(WriteRecoveryCopies());
    const std::set<std::string> both = names_in(GetAutoSaveFolder());
    EXPECT_THAT(both, ElementsAre("song (recovered) 2.tqs", "song (recovered).tqs"));

    platform::refuse_file_step = [](platform::FileStep step, const FilePath&) {
        return step == platform::FileStep::kWrite ? make_error_code(std::errc::no_space_on_device)
                                                  : std::error_code();
    };
    EXPECT_FALSE(WriteRecoveryCopies());
    platform::refuse_file_step = {};
    const fs::directory_iterator files(GetAutoSaveFolder());
    EXPECT_EQ(std::distance(begin(files), end(files)), both.size());
}

TEST_F(Lifetime, EachCopyThatTheSettingsMissIsOfferedOnce) {
    const FilePath song = write_score(program.home() / "song.tqs");
    const AlertRecorder told;
    for (const size_t offered : {1, 2}) {
        change(open(song));
        platform::refuse_file_step = [](platform::FileStep, const FilePath& path) {
            const bool broken = path.parent_path() == platform::settings_folder();
            return broken ? make_error_code(std::errc::io_error) : std::error_code();
        };
        EXPECT_TRUE(WriteRecoveryCopies());
        platform::refuse_file_step = {};
        for (int start = 0; start < 2; ++start) {
            program.restart();
            begin_work();
        }
        ASSERT_EQ(told.alerts.size(), offered);
        EXPECT_THAT(told.alerts.back().explanation, testing::HasSubstr("song (recovered)"));
        fs::remove_all(GetAutoSaveFolder());  // by a person who has no more use for it
    }
}

bool palettes_fail = false;
const StartUpStep kFailingStep(Stage::kPalettes, [] {
    if (palettes_fail) throw KCNumericException("No palette", 70'000);
});

TEST_F(Lifetime, AStartThatFailsHalfwaySaysWhyAndEndsWithAFailure) {
    const AlertRecorder told;
    program.restart([] {
        palettes_fail = true;
        EXPECT_EQ(RunProgram({}), EXIT_FAILURE);
        palettes_fail = false;
    });
    ASSERT_EQ(told.alerts.size(), 1);
    EXPECT_EQ(told.alerts[0].explanation, "No palette. Error Code: 70000");
}

TEST_F(Lifetime, APaletteComesBackWhereItWas) {
    const auto palette_at = [](platform::Edge home) {
        auto palette =
            std::make_unique<platform::Window>(platform::kLastPalette, std::make_unique<platform::View>());
        palette->content().set_smallest_size(60, 60);
        palette->set_home(home);
        palette->show();
        platform::run_waiting();
        return palette;
    };
    new_score();
    auto palette = palette_at(platform::Edge::right);
    SaveProgramOptions();
    palette.reset();
    program.restart();
    new_score();
    palette = palette_at(platform::Edge::left);
    EXPECT_GE(palette->frame().left, platform::MainWindow::the()->document_area().right);

    // A start that died of the places leaves this behind, and the next ones do without them.
    palette.reset();
    program.restart([] { std::ofstream(platform::settings_folder() / "restoring-windows"); });
    for (int start = 0; start < 2; ++start) {
        new_score();
        palette = palette_at(platform::Edge::left);
        EXPECT_LE(palette->frame().right, platform::MainWindow::the()->document_area().left);
        palette.reset();
        program.restart();
    }
}

TEST_F(Lifetime, AutoBackupCopiesAllAndLeavesTheDocumentsAsTheyWere) {
    constexpr int32_t kHour = 60 * 60 * 60;
    const AlertRecorder told;
    Document& clean = open(write_score(program.home() / "one" / "song.tqs"));
    Document& changed = open(write_score(program.home() / "two" / "song.tqs"));
    change(changed);
    change(new_score());
    const platform::Window* active = platform::active_window();

    SetupAutoBackup(kHour, true);
    ASSERT_TRUE(happens([&] { return names_in(program.home() / "one").size() == 2; }));
    EXPECT_THAT(names_in(program.home() / "two"), ElementsAre("song (auto-save).tqs", "song.tqs"));
    EXPECT_THAT(names_in(GetAutoSaveFolder()),
                ElementsAre(MatchesRegex("Untitled [0-9]+ \\(auto-save\\).tqs")));
    EXPECT_TRUE(!clean.IsModified() && changed.IsModified());
    EXPECT_EQ(changed.file().CopyFileName(), "song.tqs");
    EXPECT_EQ(platform::active_window(), active);

    platform::refuse_file_step = [&](platform::FileStep, const FilePath& path) {
        const bool locked = path.parent_path() == program.home() / "two";
        return locked ? make_error_code(std::errc::read_only_file_system) : std::error_code();
    };
    SetupAutoBackup(kHour, true);
    EXPECT_TRUE(happens([] { return names_in(GetAutoSaveFolder()).size() == 2; }));
    platform::refuse_file_step = {};

    // In one folder equal names stay apart; what falls due in a pause comes after it.
    AutoSaveFolder = program.home();
    AutoSaveFolderEnabled = true;
    const auto copied = [] { return names_in(AutoSaveFolder).size() >= 2; };
    {
        const StPauseAutoBackup paused;
        SetupAutoBackup(kHour, true);
        EXPECT_FALSE(happens(copied, 100));
    }
    EXPECT_TRUE(happens(copied));
    EXPECT_THAT(told.alerts, IsEmpty());

    SaveProgramOptions();
    program.restart();
    EXPECT_TRUE(GetDoAutoBackup());
    SetupAutoBackup(0, true);
    EXPECT_FALSE(GetDoAutoBackup());
}

TEST_F(Lifetime, TheTemporaryFolderLiesWhereAPersonWantsItAndGoesAtTheEnd) {
    UserTempFolder = program.home();
    UserTempFolderEnabled = true;
    SaveProgramOptions();
    fs::create_directory(program.home() / "quillet-tmp-of-a-crash");
    std::ofstream(program.home() / "quillet-tmp-of-a-crash" / ".temporary");
    program.restart();
    const FilePath ours = platform::temporary_folder();
    EXPECT_EQ(ours.parent_path(), program.home());
    EXPECT_EQ(fs::status(ours).permissions(), fs::perms::owner_all);
    EXPECT_FALSE(fs::exists(program.home() / "quillet-tmp-of-a-crash"));

    const FilePath score = write_score(program.home() / "score.tqs");
    Process other(score);
    ASSERT_TRUE(gets_opened(score));
    EXPECT_EQ(other.end(SIGTERM), 0);
    EXPECT_TRUE(fs::exists(ours));

    UserTempFolder /= "missing";
    SaveProgramOptions();
    program.restart();
    EXPECT_EQ(std::distance(fs::directory_iterator(program.home()), {}), 1);
}

TEST(LowSpace, IsToldOnceUntilThereWasRoomAgain) {
    const struct {
        uint64_t kilobytes;
        uint32_t ticks;
        bool warns;
    } moments[] = {{600, 0, false},    {500, 10, true},    {500, 5000, false}, {600, 5100, false},
                   {500, 5200, false}, {700, 5300, false}, {500, 5400, true},  {700, 5500, false},
                   {500, 5600, false}, {500, 7300, true}};
    LowSpaceWarning warning;
    for (const auto& [kilobytes, ticks, warns] : moments)
        EXPECT_EQ(warning.falls_due(kilobytes * 1024, ticks), warns) << ticks;
}

}  // namespace
