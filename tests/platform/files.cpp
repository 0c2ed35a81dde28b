#include "platform/files/files.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>

namespace {

using platform::FilePath;
using platform::FileStep;
namespace fs = std::filesystem;

std::string text_of(const FilePath& path) {
    std::string bytes;
    EXPECT_FALSE(platform::read_file(path, bytes)) << path;
    return bytes;
}

class Files : public testing::Test {
protected:
    void SetUp() override { fs::create_directories(folder); }
    void TearDown() override {
        platform::refuse_file_step = nullptr;
        fs::remove_all(folder);
    }
    std::size_t count() { return std::distance(fs::directory_iterator(folder), fs::directory_iterator()); }
    const FilePath folder = platform::temporary_folder() / "files";
    const FilePath target = folder / "score.tmx";
};

TEST_F(Files, WhatTheDiskRefusesLeavesTheOldFile) {
    ASSERT_FALSE(platform::replace_file(target, "old"));
    constexpr gid_t kOtherGroup = 1;
    [[maybe_unused]] const int only_as_root = ::chown(target.c_str(), uid_t(-1), kOtherGroup);
    ::chmod(target.c_str(), 0640);
    struct stat before, after;
    ::stat(target.c_str(), &before);
    for (const FileStep step :
         {FileStep::kOpen, FileStep::kWrite, FileStep::kClose, FileStep::kSync, FileStep::kRename}) {
        platform::refuse_file_step = [step](FileStep asked, const FilePath&) {
            return asked == step ? std::make_error_code(std::errc::no_space_on_device) : std::error_code();
        };
        EXPECT_EQ(platform::replace_file(target, "new"), std::errc::no_space_on_device) << int(step);
        platform::refuse_file_step = nullptr;
        EXPECT_EQ(text_of(target), "old");
        EXPECT_EQ(count(), 1u) << "something lies beside the file after step " << int(step);
    }
    EXPECT_TRUE(platform::replace_file(target, "new",
                                       [](const FilePath& written) { return text_of(written) == "old"; }));
    EXPECT_EQ(text_of(target), "old");

    fs::create_symlink(target, folder / "link");
    EXPECT_FALSE(platform::replace_file(folder / "link", "new"));
    EXPECT_EQ(text_of(target), "new");
    EXPECT_TRUE(fs::is_symlink(folder / "link"));
    EXPECT_EQ(count(), 2u);
    EXPECT_EQ(fs::status(target).permissions(), fs::perms(0640));
    ::stat(target.c_str(), &after);
    EXPECT_EQ(after.st_gid, before.st_gid);
}

// Network folders and memory sticks know less than our disks.
TEST_F(Files, WhatAFolderDoesntKnowIsDoneWithout) {
    ASSERT_FALSE(platform::replace_file(target, "old"));
    for (const std::errc answer :
         {std::errc::not_supported, std::errc::operation_not_permitted, std::errc::permission_denied}) {
        int renamings = 0;  // the first is the one over the old file
        platform::refuse_file_step = [&](FileStep step, const FilePath&) {
            const bool knows_it = step != FileStep::kSync && step != FileStep::kSyncFolder &&
                                  !(step == FileStep::kRename && renamings++ == 0);
            return knows_it ? std::error_code() : std::make_error_code(answer);
        };
        const std::string next = "after " + std::to_string(int(answer));
        EXPECT_EQ(platform::replace_file(target, next), std::error_code());
        EXPECT_EQ(text_of(target), next);
        EXPECT_EQ(count(), 1u);
    }
    platform::refuse_file_step = [](FileStep step, const FilePath&) {
        return step == FileStep::kRename ? std::make_error_code(std::errc::permission_denied)
                                         : std::error_code();
    };
    const std::string last = text_of(target);
    EXPECT_EQ(platform::replace_file(target, "never there"), std::errc::permission_denied);
    EXPECT_EQ(text_of(target), last);
    EXPECT_EQ(count(), 1u);
}

TEST_F(Files, WhatAKilledProcessLeftBesideAFileGoesWhenItIsReplacedNext) {
    ASSERT_FALSE(platform::replace_file(target, "old"));
    platform::Replacement in_use;
    ASSERT_FALSE(in_use.begin(target));
    const pid_t child = ::fork();
    if (child == 0) {
        platform::Replacement next;
        if (next.begin(target)) ::_exit(1);
        ::kill(::getpid(), SIGKILL);
    }
    int status = 0;
    ::waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));
    EXPECT_EQ(text_of(target), "old");
    EXPECT_EQ(count(), 3u);
    // Others who can write there may give its name to what isn't theirs.
    const FilePath folder_of_same_name = in_use.path().string() + "x";
    fs::create_directory(folder_of_same_name);
    ASSERT_FALSE(platform::replace_file(folder_of_same_name / "diary", "private"));
    fs::create_directory_symlink(folder_of_same_name, in_use.path().string() + "y");

    EXPECT_FALSE(platform::replace_file(target, "new"));
    EXPECT_EQ(count(), 4u);
    EXPECT_EQ(text_of(folder_of_same_name / "diary"), "private");
    EXPECT_FALSE(in_use.commit());
    EXPECT_EQ(text_of(target), "");
}

TEST_F(Files, SameFileMeansIdentity) {
    ASSERT_FALSE(platform::replace_file(target, "a"));
    ASSERT_FALSE(platform::replace_file(folder / "other", "a"));
    fs::create_hard_link(target, folder / "hard");
    fs::create_directory_symlink(folder, folder / "here");
    EXPECT_TRUE(platform::same_file(target, folder / "hard"));
    EXPECT_TRUE(platform::same_file(target, folder / "here" / "score.tmx"));
    EXPECT_FALSE(platform::same_file(target, folder / "other"));
    EXPECT_FALSE(platform::same_file(target, folder / "missing"));
    EXPECT_TRUE(platform::same_file(folder / "missing", folder / "here" / "missing"));
}

// A process that is killed leaves its temporary folder; the next one to start removes it, and only it.
TEST_F(Files, LeftoversOfDeadProcessesGo) {
    EXPECT_EQ(fs::status(platform::temporary_folder()).permissions(), fs::perms(0700));
    const FilePath shared = folder / "shared";
    fs::create_directory(shared);
    // Runs this test program anew, so that it makes a temporary folder of its own below `shared`.
    const auto start = [&](bool stay) {
        int ready[2];
        if (::pipe(ready) != 0) return pid_t(-1);
        const pid_t child = ::fork();
        if (child == 0) {
            ::dup2(ready[1], 1);
            ::close(ready[0]);
            ::close(ready[1]);
            ::setenv("TMPDIR", shared.c_str(), 1);
            ::setenv("QUILLET_TEST_STAYS", stay ? "1" : "", 1);
            ::execl("/proc/self/exe", "test-platform", "--gtest_filter=TemporaryFolder.*",
                    "--gtest_also_run_disabled_tests", nullptr);
            ::_exit(1);
        }
        ::close(ready[1]);
        char all[4096];
        std::string said;
        for (ssize_t got = 1; got > 0 && (!stay || said.find("made it") == std::string::npos);) {
            got = ::read(ready[0], all, sizeof all);
            if (got > 0) said.append(all, got);
        }
        ::close(ready[0]);
        return child;
    };
    const auto folders = [&] {
        return std::count_if(fs::directory_iterator(shared), fs::directory_iterator(), [](const auto& entry) {
            return entry.path().filename().string().starts_with("quillet");  // the toolkit has its own there
        });
    };

    const pid_t killed = start(true), running = start(true);
    EXPECT_EQ(folders(), 2);
    fs::create_directory(shared / "quillet-tmp-named-by-somebody");
    ::kill(killed, SIGKILL);
    ::waitpid(killed, nullptr, 0);
    EXPECT_EQ(folders(), 3);
    ::waitpid(start(false), nullptr, 0);
    EXPECT_EQ(folders(), 2) << "that of the running process, and the one that is none of ours";
    ::kill(running, SIGKILL);
    ::waitpid(running, nullptr, 0);
}

// Run by the test above in a process of its own.
TEST(TemporaryFolder, DISABLED_IsMade) {
    ASSERT_FALSE(platform::replace_file(platform::temporary_folder() / "some", "bytes"));
    std::puts("made it");
    std::fflush(stdout);
    if (*std::getenv("QUILLET_TEST_STAYS")) ::pause();
}

}  // namespace
