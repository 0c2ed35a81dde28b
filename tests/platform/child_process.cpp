#include "platform/child_process.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "platform/files/files.h"

namespace {

using namespace std::chrono_literals;

std::string output_of(std::vector<std::string> command, const std::string& input = {},
                      size_t most_output = 1 << 24, std::chrono::seconds most_time = 10s) {
    const auto output = platform::run_child({.command = std::move(command),
                                             .input = std::as_bytes(std::span(input)),
                                             .most_output = most_output,
                                             .most_time = most_time,
                                             .most_memory = 200 << 20});
    return output ? std::string(reinterpret_cast<const char*>(output->data()), output->size()) : "nothing";
}

TEST(ChildProcess, TurnsBytesIntoOthersWithinItsLimits) {
    const std::string much(3 << 20, 'x');
    EXPECT_EQ(output_of({"cat"}, much), much);
    EXPECT_EQ(output_of({"echo", "-n", "$(id) ; *"}), "$(id) ; *");
    EXPECT_EQ(output_of({"true"}, much), "");  // it doesn't read

    const struct {
        std::vector<std::string> command;
        size_t most_output = 100;
    } refused[] = {{{"no-such-program"}},
                   {{"sh", "-c", "echo part; exit 1"}},
                   {{"sh", "-c", "echo part; kill -11 $$"}},
                   {{"yes"}},
                   {{"sleep", "30"}},
                   {{"python3", "-c", "print(len('x' * (500 << 20)))"}}};
    for (const auto& c : refused) {
        const auto begun = std::chrono::steady_clock::now();
        EXPECT_EQ(output_of(c.command, {}, c.most_output, 1s), "nothing") << c.command[0];
        EXPECT_LT(std::chrono::steady_clock::now() - begun, 8s) << c.command[0];
    }
}

TEST(ChildProcess, LeavesNothingBehind) {
    namespace fs = std::filesystem;
    const fs::path secret = platform::temporary_folder() / "secret";
    setenv("QUILLET_SECRET", "leaked", 1);
    const std::string folder = output_of(
        {"sh", "-c",
         "touch \"$TMPDIR/left\"; (sleep 2; touch " + secret.string() + ") & echo -n $PWD$QUILLET_SECRET"});
    EXPECT_NE(folder, "nothing");
    EXPECT_EQ(fs::path(folder).parent_path(), platform::temporary_folder());
    EXPECT_FALSE(fs::exists(folder));
    std::this_thread::sleep_for(2500ms);
    EXPECT_FALSE(fs::exists(secret));
    unsetenv("QUILLET_SECRET");
}

}  // namespace
