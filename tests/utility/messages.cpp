#include <gtest/gtest.h>

#include "engine/utility/error_reports.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/format.h"
#include "engine/utility/texts/texts.h"
#include "platform/windows/alerts.h"
#include "support/support.h"

using platform::Alert;
using platform::AlertRecorder;

namespace {

std::string titles(const Alert& alert) {
    std::string titles;
    for (const auto& button : alert.buttons)
        titles += button.title + "=" + std::to_string(button.result) + " ";
    return titles;
}

}  // namespace

TEST(HardError, names_no_file_that_a_person_never_saw) {
    ORVENAFILE file;
    file.GetOrvenaTempFileName();
    file.system_error = kDiskFull;
    AlertRecorder seen;
    HardError(kFileNotWritten, &file);
    EXPECT_EQ(seen.alerts.at(0).text.find(file.CopyFileName()), std::string::npos) << seen.alerts[0].text;
}

// Callers know the buttons by these numbers.
TEST(MessageBox, answers_the_numbers_of_its_buttons) {
    const struct {
        uint16_t flags;
        std::string buttons;
        int by_return, by_escape, answer;
    } cases[] = {
        {0, "OK=1 ", 1, 0, 1},
        {1, "OK=1 Cancel=2 ", 1, 2, 1},
        {2, "Try Again=4 Ignore=5 Stop=3 ", 4, 3, 4},
        {3, "Yes=6 No=7 Cancel=2 ", 6, 2, 6},
        {0x204, "Yes=6 No=7 ", 7, 0, 7},
        {5, "Try Again=4 Cancel=2 ", 4, 2, 4},
        {6, "Continue=100 Cancel=2 ", 100, 2, 100},
        {0x927, "Continue Anyway=101 Cancel=2 ", 101, 2, 101},
        {0x0B, "OK=1 ", 1, 0, 0},
    };
    for (const auto& [flags, buttons, by_return, by_escape, answer] : cases) {
        AlertRecorder seen;
        EXPECT_EQ(TmxMessageBox(nullptr, flags, "Question?"), answer) << flags;
        ASSERT_EQ(seen.alerts.size(), 1u);
        EXPECT_EQ(titles(seen.alerts[0]), buttons);
        EXPECT_EQ(seen.alerts[0].default_result, by_return);
        EXPECT_EQ(seen.alerts[0].cancel_result, by_escape);
    }
}

TEST(MessageBox, texts_are_no_formats_unless_they_take_something) {
    AlertRecorder seen;
    EXPECT_EQ(TmxMessageBox(nullptr, kTellBox, "100%s\nSecond %d line"), 0);
    EXPECT_EQ(TmxMessageBox(nullptr, kTellBox, "%s is %d", "50%d", 3), 0);
    EXPECT_EQ(TmxMessageBox(nullptr, kOkBox, text_id(304, 9999)), 0);  // no such text: nothing to show
    ASSERT_EQ(seen.alerts.size(), 2u);
    EXPECT_EQ(seen.alerts[0].text, "100%s");
    EXPECT_EQ(seen.alerts[0].explanation, "Second %d line");
    EXPECT_EQ(seen.alerts[1].text, "50%d is 3");
}

TEST(MessageBox, every_set_of_buttons_has_an_alert_modal_or_not) {
    for (const uint16_t modeless : {uint16_t(0), uint16_t(kModelessBox)})
        for (uint16_t set = kOkBox; set <= kTellBox; ++set) {
            AlertRecorder seen;
            TmxMessageBox2(nullptr, set | modeless, 0);
            ASSERT_EQ(seen.alerts.size(), 1u) << set;
            EXPECT_EQ(seen.alerts[0].modeless, modeless != 0);
        }
}

TEST(HardError, names_the_file_and_the_reason) {
    const struct {
        ORVENA_ERROR error;
        int16_t system_error;
        std::string says;
    } cases[] = {
        {kFileNotOpened, kFileNotFound, "can’t be found"},
        {kFileNotWritten, kDiskFull, "disk is full"},
        {kFileNotWritten, kInputOutput, "written"},
        {kFileEnded, kEndOfFile, "ends too early"},
        {kRecordNotStored, kDiskFull, "stored"},
        {kFileTooNew, 0, "newer version of Tamsor Quillet"},
        {kFileDamaged, 0, "damaged"},
        {-12345, 0, "-12345"},
    };
    ORVENAFILE file(platform::FilePath("/scores/100% Duo.tqs"));
    for (const auto& [error, system_error, says] : cases) {
        AlertRecorder seen;
        file.system_error = system_error;
        HardError(error, &file);
        ASSERT_EQ(seen.alerts.size(), 1u);
        EXPECT_EQ(seen.alerts[0].text, "There is a problem with “100% Duo.tqs”.");
        EXPECT_NE(seen.alerts[0].explanation.find(says), std::string::npos) << seen.alerts[0].explanation;
    }
    AlertRecorder seen;
    HardError(kLessonNotRead);
    HardError(-177);
    EXPECT_EQ(seen.alerts[0].text, "The file holds a lesson, which Tamsor Quillet can’t open.");
    EXPECT_EQ(seen.alerts[1].explanation, "Error number: -177");
    file.system_error = kDiskFull;
    HardError(kFileNotWritten, &file);
    EXPECT_TRUE(platform::save_alert_picture(seen.alerts[2], support::picture_path("file-error")));
}

TEST(Format, cuts_between_characters_and_drops_zeros) {
    char text[16];
    EXPECT_EQ(esprintf(text, 4, "%s", "aéé"), 5);
    EXPECT_STREQ(text, "aé");
    EXPECT_EQ(esprintf(text, 5, "%s", "aééé"), 7);
    EXPECT_STREQ(text, "aé");
    const struct {
        double value;
        int precision;
        const char* text;
    } cases[] = {{2.5, 2, "2.5"}, {3, 1, "3"}, {100, 0, "100"}, {0, 3, "0"}, {-1.25, 1, "-1.2"}};
    for (const auto& [value, precision, expected] : cases)
        EXPECT_STREQ(eftoa(value, text, sizeof text, precision), expected);
    EXPECT_STREQ(HardGetString(text_id(306, 1), text, 3), "Ye");
    EXPECT_EQ(HardGetString(text_id(306, 1), text, 0), nullptr);
}
