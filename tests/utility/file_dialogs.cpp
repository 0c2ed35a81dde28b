#include "engine/utility/files/file_dialogs.h"

#include <gtest/gtest.h>

#include "engine/utility/files/file_object.h"
#include "platform/files/file_dialogs.h"
#include "support/support.h"

using platform::FileAnswer;
using platform::FileQuestion;

namespace {

// Answers every file dialog with one path and keeps the last question.
struct Answered {
    explicit Answered(const std::string& path) {
        platform::replace_file_dialogs([=, this](const FileQuestion& asked) {
            question = asked;
            return path.empty() ? FileAnswer() : FileAnswer{{path}};
        });
    }
    ~Answered() { platform::replace_file_dialogs({}); }
    FileQuestion question;
};

}  // namespace

TEST(FileDialogs, ask_for_the_engines_own_kinds) {
    ORVENAFILE file;
    EXPECT_FALSE(OrvenaOpenDlg(&file, kDocumentFile));  // nobody there to choose
    {
        const Answered dialog("/music/Solos.tql");
        EXPECT_TRUE(OrvenaOpenDlg(&file, kLibraryFile));
        ASSERT_EQ(dialog.question.choices.size(), 1u);
        EXPECT_EQ(dialog.question.choices[0].name, "Libraries");
        EXPECT_EQ(dialog.question.choices[0].extensions, std::vector<std::string>{"tql"});
        EXPECT_EQ(file.CopyFileName(), "Solos.tql");
        EXPECT_FALSE(OrvenaOpenDlg(&file, kUnknownFile));
    }
    const Answered dialog("/music/New.tqs");
    EXPECT_TRUE(OrvenaSaveAsDlg(&file, kDocumentFile, true));
    EXPECT_EQ(dialog.question.title, "Save Document");
    EXPECT_EQ(dialog.question.name, "Solos.tql");
    EXPECT_EQ(file.GetFullPath(), "/music/New.tqs");
    EXPECT_EQ(file.type, file_type("TMX3"));
    EXPECT_TRUE(OrvenaSaveAsDlg(&file, kTiffFile, false));
    EXPECT_EQ(dialog.question.name, "Untitled");
    EXPECT_EQ(file.type, file_type("Midi"));
}

TEST(FileDialogs, groups_become_choices) {
    const auto choices = file_choices({{1, 1, file_type("TMX3"), 0, file_type("TQS ")},
                                       {1, 1, file_type("TMX3"), 0, file_type("TTM ")},
                                       {3, 3, file_type("Midi"), 0, 0},
                                       {4, 0, file_type("Q x "), 0, 0}});
    ASSERT_EQ(choices.size(), 3u);
    EXPECT_EQ(choices[0].name, "Tamsor Quillet Documents");
    EXPECT_EQ(choices[0].extensions, (std::vector<std::string>{"tqs", "ttm"}));
    EXPECT_EQ(choices[1].extensions, (std::vector<std::string>{"mid", "midi"}));
    EXPECT_EQ(choices[2].name, "'Q x '");
    EXPECT_TRUE(platform::save_file_dialog_picture({FileQuestion::Asks::kNewFile, "Save Document", "/",
                                                    "Quartet.tqs", choices, 1, "Keep the extension", true},
                                                   support::picture_path("file-dialog")));
    UFileDlgInfo info;
    ASSERT_TRUE(info.Load(114));
    EXPECT_EQ(info.title(), "Open Picture");
    EXPECT_EQ(info.types().at(0).extension, file_type("tif "));
    EXPECT_FALSE(info.Load(99));
}
