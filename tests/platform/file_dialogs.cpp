#include "platform/files/file_dialogs.h"

#include <gtest/gtest.h>

#include "platform/windows/alerts.h"

using namespace platform;

TEST(FileDialogs, a_new_file_gets_its_extension_and_replaces_none_unasked) {
    const FilePath taken = temporary_folder() / "taken.tqs";
    ASSERT_FALSE(replace_file(taken, "old"));
    std::vector<FilePath> chosen = {temporary_folder() / "taken", taken, temporary_folder() / "No. 2"};
    std::vector<std::string> proposed;
    replace_file_dialogs([&](const FileQuestion& question) {
        proposed.push_back(question.name);
        const FilePath next = chosen.front();
        chosen.erase(chosen.begin());
        return FileAnswer{{next}};
    });
    AlertRecorder alerts({2, 2});
    FileQuestion question;
    question.asks = FileQuestion::Asks::kNewFile;
    question.name = "Duo";
    question.choices = {{"Documents", {"tqs", "ttm"}}};
    const FileAnswer answer = ask_for_files(question);
    replace_file_dialogs({});
    EXPECT_EQ(answer.files, std::vector<FilePath>{temporary_folder() / "No. 2.tqs"});
    EXPECT_EQ(proposed, (std::vector<std::string>{"Duo", "taken.tqs", "taken.tqs"}));
    ASSERT_EQ(alerts.alerts.size(), 2u);
    EXPECT_EQ(alerts.alerts[0].text, "Replace “taken.tqs”?");
    std::filesystem::remove(taken);
}
