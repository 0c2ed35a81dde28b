// The search for a newer version, against a server of our own.
#include <gmock/gmock.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/record.h"
#include "app/setup/web/quick_start_video.h"
#include "app/setup/web/reader_offer.h"
#include "app/setup/web/version_check.h"
#include "app/shell/life/program_options.h"
#include "platform/controls/form.h"
#include "platform/download.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/files/resources.h"
#include "platform/robot.h"
#include "platform/web.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/support.h"

using namespace platform;

namespace {

constexpr int16_t kOk = 1, kCancel = 2;
constexpr int16_t kLooking = 29804, kAvailable = 15050, kUpToDate = 15051, kFailed = 15053;

void write(const FilePath& path, const std::string& text) {
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path) << text;
}

class Updates : public testing::Test {
protected:
    Updates() {
        const std::string folder = program.home().string();
        const std::string certificate =
            "openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=127.0.0.1 -addext "
            "subjectAltName=IP:127.0.0.1 -keyout '" +
            folder + "/key' -out '" + folder + "/certificate' 2>/dev/null";
        EXPECT_EQ(std::system(certificate.c_str()), 0);
        EXPECT_FALSE(read_file(program.home() / "certificate", added_certificate));
        start_server(folder);
        address_opener = [this](const std::string& address) { return opened.push_back(address), true; };
    }
    ~Updates() override {
        ::kill(server_, SIGKILL);
        waitpid(server_, nullptr, 0);
        address_opener = {};
        added_certificate.clear();
    }

    void start_server(const std::string& folder) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        server_ = fork();
        if (server_ == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            dup2(ends[1], STDOUT_FILENO);
            execlp("python3", "python3", "tests/setup/update_server.py", folder.c_str(), nullptr);
            _exit(EXIT_FAILURE);
        }
        close(ends[1]);
        char line[16] = {};
        ASSERT_GT(::read(ends[0], line, sizeof line - 1), 0);
        close(ends[0]);
        port = std::atoi(line);
    }

    // An address as a text of its own list: 304/102 is the source of updates.
    AddedResources source(const std::string& address, int list = 304, int index = 102) const {
        const FilePath folder = program.home() / "resources";
        const std::string number = std::to_string(list);
        write(folder / "texts" / (number + "-address.yaml"),
              "list: " + number + "\nabout: An address.\ntexts: {" + std::to_string(index) + ": \"" +
                  address + "\"}\n");
        return AddedResources(support::pack_resources(folder.string()));
    }
    AddedResources own_source() const { return source("https://127.0.0.1:" + std::to_string(port) + "/"); }

    static void picture(EDLG dialog, const std::string& name) {
        run_waiting();
        dialog.form()->picture().save(support::picture_path("update-" + name));
    }

    static void wait(EDLG dialog) {
        run_until([=] { return FindTmxDlgStuff(dialog)->ended; });
    }

    // The dialogs that a check shows; a person waits for the answer and accepts what comes then.
    std::vector<int16_t> check(const std::string& server_does) {
        write(program.home() / "case", server_does);
        opened.clear();
        const auto accept = [&](EDLG dialog) {
            picture(dialog, server_does);
            robot::click(*GetDlgItem(dialog, kOk)), run_waiting();
        };
        const DialogScripts person({wait, accept});
        VersionCheck(0, true);
        return person.opened;
    }

    support::Program program;
    std::vector<std::string> opened;
    int port = 0;

private:
    pid_t server_ = 0;
};

}  // namespace

TEST_F(Updates, OnlyANewerVersionWithASafeInstallerIsOffered) {
    const AddedResources resources = own_source();
    const struct {
        const char* server_does;
        int16_t dialog;
    } cases[] = {{"newer", kAvailable},
                 {"moved", kAvailable},
                 {"equal", kUpToDate},
                 {"older", kUpToDate},
                 {"no installer", kFailed},
                 {"no number", kFailed},
                 {"plain installer", kFailed},
                 {"installer of a user", kFailed},
                 {"installer is a file", kFailed},
                 {"moved to http", kFailed},
                 {"moved to a file", kFailed},
                 {"moved in a circle", kFailed},
                 {"endless", kFailed},
                 {"packed", kFailed},
                 {"cut short", kFailed},
                 {"nothing", kFailed}};
    for (const auto& [server_does, dialog] : cases) {
        EXPECT_THAT(check(server_does), testing::ElementsAre(kLooking, dialog)) << server_does;
        const std::vector<std::string> page{"https://xn--bung-zra.example/new%20one"};
        EXPECT_EQ(opened, dialog == kAvailable ? page : std::vector<std::string>()) << server_does;
    }
    write(settings_folder() / "QuilletInstallerVersion.txt", "[Settings]\nInstallerVersion=6\n");
    EXPECT_THAT(check("older"), testing::ElementsAre(kLooking, kAvailable)) << "than the installer";
    added_certificate.clear();
    EXPECT_THAT(check("newer"), testing::ElementsAre(kLooking, kFailed))
        << "a certificate that nobody trusts";
}

TEST_F(Updates, ASilentServerIsLeftByCancelAndPlainAddressesAreNeverAsked) {
    EXPECT_EQ(program.state_of(command("ChkU")), "hidden");
    {
        const AddedResources resources = own_source();
        write(program.home() / "case", "silent");
        const DialogScripts person({[](EDLG dialog) {
            picture(dialog, "looking");
            robot::press_key(kEscapeKey);
        }});
        program.choose(command("ChkU"));
        EXPECT_THAT(person.opened, testing::ElementsAre(kLooking));
    }
    const AddedResources resources = source("http://127.0.0.1:" + std::to_string(port) + "/");
    const DialogScripts person({});
    VersionCheck(0, true);
    EXPECT_THAT(person.opened, testing::ElementsAre(kFailed));
}

TEST_F(Updates, TheirSettingsFollowTheirFile) {
    constexpr int16_t kSettings = 5, kByItself = 5, kDays = 8;
    write(settings_folder() / "QuilletUpdateCheck.txt",
          "[Settings]\nPerformAutoUpdateCheck=2\nUpdateCheckFrequency=30\n");
    const AddedResources resources = own_source();
    write(program.home() / "case", "equal");
    const DialogScripts person({wait,
                                [](EDLG dialog) {
                                    robot::click(*GetDlgItem(dialog, kSettings)), run_waiting();
                                    robot::press_key(kEscapeKey);
                                },
                                [](EDLG dialog) {
                                    EXPECT_EQ(GetDlgItemText(dialog, kDays), "30");
                                    EXPECT_FALSE(IsDlgItemEnabled(dialog, kDays));
                                    robot::click(*GetDlgItem(dialog, kByItself)), run_waiting();
                                    EXPECT_TRUE(IsDlgItemEnabled(dialog, kDays));
                                    picture(dialog, "settings");
                                    robot::press_key(kReturnKey);
                                }});
    VersionCheck(0, true);
    EXPECT_THAT(person.opened, testing::ElementsAre(kLooking, kUpToDate, 15052));
}

TEST_F(Updates, TheVideoIsADocumentAndNeverAProgram) {
    AlertRecorder alerts;
    HelpFolder = program.home() / "help";
    HelpFolderEnabled = true;
    const FilePath video = HelpFolder / "video" / "Quick Start.mp4";
    EXPECT_EQ(program.state_of(command("QSVi")), "hidden");
    write(video, "a film");
    program.choose(command("QSVi"));
    EXPECT_THAT(opened, testing::ElementsAre(testing::EndsWith("/help/video/Quick%20Start.mp4")));
    EXPECT_TRUE(alerts.alerts.empty());

    write(video, "[Desktop Entry]\nType=Application\nExec=true\n");
    EXPECT_FALSE(ShowQuickStartVideo());
    write(video, "a film");
    std::filesystem::permissions(video, std::filesystem::perms::owner_all);
    EXPECT_FALSE(ShowQuickStartVideo());
    EXPECT_EQ(opened.size(), 1u);
    EXPECT_EQ(alerts.alerts.size(), 2u);
}

TEST_F(Updates, AReaderOfPdfFilesIsOfferedWhereThereIsAPageOfOne) {
    const DialogScripts person(
        {[](EDLG dialog) { picture(dialog, "reader"), robot::press_key(kReturnKey); }});
    EXPECT_FALSE(OfferPdfReader());
    const AddedResources resources = source("https://reader.example/", 10192, 6);
    EXPECT_TRUE(OfferPdfReader());
    EXPECT_THAT(opened, testing::ElementsAre("https://reader.example/"));
}
