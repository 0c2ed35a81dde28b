#include <gmock/gmock.h>

#include "app/documents/file_dialogs.h"
#include "app/shell/life/program_options.h"
#include "engine/utility/asks.h"
#include "platform/files/file_dialogs.h"
#include "platform/windows/alerts.h"
#include "support/program.h"

namespace {

TEST(ProgramFolders, AChosenFolderCountsWhileItIsSwitchedOnAndThere) {
    const support::Program program;
    const FolderSpec there = program.home(), gone = there / "gone";
    const FolderSpec installed = platform::installed_data_folder() / "components";
    const struct {
        FolderSpec chosen;
        bool enabled;
        FolderSpec music, components;
    } kCases[] = {{there, true, there, there}, {there, false, {}, installed}, {gone, true, {}, installed}};
    for (const auto& [chosen, enabled, music, components] : kCases) {
        MusicFolder = ComponentFilesFolder = chosen;
        MusicFolderEnabled = ComponentFilesFolderEnabled = enabled;
        FolderSpec found;
        EXPECT_EQ(GetInitialFolder(found, kMusicFolder, true), !music.empty());
        EXPECT_EQ(found, music);
        EXPECT_TRUE(GetInitialFolder(found, kComponentFilesFolder, true));
        EXPECT_EQ(found, components);
    }
}

TEST(DialogsOfResources, ProposeANameOfTheirTypeAndRefuseWhatIsNoKnownFile) {
    constexpr int32_t kPictures = 114;
    const support::Program program;
    platform::FileQuestion asked;
    platform::replace_file_dialogs([&](const platform::FileQuestion& question) {
        asked = question;
        return platform::FileAnswer{.files = {program.home() / "cover"}};
    });
    const platform::AlertRecorder person;

    ORVENAFILE file(program.home() / "Waltz.TQS");
    file.type = file_type("TIFF");
    EXPECT_TRUE(TamsorFileSaveDlg(file, kPictures, true));
    EXPECT_EQ(asked.name, "Waltz.tif");
    EXPECT_EQ(file.GetFullPath(), program.home() / "cover.tif");

    platform::replace_file(program.home() / "cover", "nothing that the program knows");
    EXPECT_FALSE(TamsorFileOpenDlg(file, kPictures));
    EXPECT_EQ(person.alerts.size(), 1u);
    EXPECT_EQ(file.CopyFileName(), "cover.tif");
    platform::replace_file_dialogs({});
}

}  // namespace
