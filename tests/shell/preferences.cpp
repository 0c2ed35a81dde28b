#include "app/shell/life/preferences.h"

#include <gmock/gmock.h>

#include "app/shell/current_tool.h"
#include "app/shell/life/font_checks.h"
#include "app/shell/life/program_options.h"
#include "app/shell/life/stored_places.h"
#include "app/shell/palettes/palette_view.h"
#include "app/shell/palettes/palette_windows.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "platform/event.h"
#include "platform/files/resource_file.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/windows.h"
#include "scores.h"
#include "support/program.h"

namespace {

using platform::ResourceFile;

platform::FilePath settings_file() { return platform::settings_folder() / "preferences"; }

void change_block(ResourceFile& file, int16_t number, const std::function<void(std::string&)>& change) {
    std::string block(file.get(kPreferenceType, number));
    change(block);
    file.put(kPreferenceType, number, block);
}

// Names those of five changed settings that have their new value.
std::string survivors() {
    return std::string(ShowPageMargins ? "margins " : "") + (NewWindowViewPercent == 200 ? "percent " : "") +
           (gPixelNudgeAmount == 70'000 ? "nudge " : "") + (SavePrefsAtQuit ? "" : "quit ") +
           (MusicFolder.native().size() == 301 ? "folder" : "");
}

TEST(Preferences, SurviveARestartAndWhatIsDamagedFallsBackAlone) {
    const auto general = [](size_t place, int32_t value, size_t bytes) {
        return [=](ResourceFile& file) {
            change_block(file, kGeneralBlock, [=](auto& b) { PutNumberInBlock(b, place, value, bytes); });
        };
    };
    const auto cut = [](int16_t number, size_t size) {
        return [=](ResourceFile& file) { change_block(file, number, [=](auto& b) { b.resize(size); }); };
    };
    const std::pair<std::function<void(ResourceFile&)>, const char*> cases[] = {
        {[](ResourceFile&) {}, "margins percent nudge quit folder"},
        {general(450, 0, 2), "margins nudge quit folder"},                 // out of range
        {general(0, 0x41424344, 4), "quit folder"},                        // of another program
        {general(8, 0x7F000000, 4), "quit folder"},                        // for later readers only
        {general(4, 0x7F000000, 4), "margins percent nudge quit folder"},  // a later writer that admits us
        {cut(kGeneralBlock, 366), "margins quit folder"},                  // ends inside a value
        {cut(kQuitBlock, 5), "margins percent nudge folder"},
        {cut(275, 40), "margins percent nudge quit "},
    };
    support::Program program;
    for (const auto& [damage, expected] : cases) {
        ShowPageMargins = true;
        NewWindowViewPercent = 200;
        gPixelNudgeAmount = 70'000;
        SavePrefsAtQuit = false;
        MusicFolder = "/" + std::string(300, 'm');
        ASSERT_TRUE(SaveProgramOptions());
        ResourceFile file;
        file.read(settings_file());
        damage(file);
        file.write(settings_file());
        program.restart();
        EXPECT_EQ(survivors(), expected);
        EXPECT_THAT(NewWindowViewPercent, testing::AnyOf(150, 200));
    }
    platform::replace_file(settings_file(), "not a file of settings");
    program.restart();
    EXPECT_EQ(survivors(), "");
}

TEST(Preferences, KeepPlacesOfWindowsAndTheOrderOfTools) {
    support::Program program;
    const platform::Rect frame{300, 100, 800, 500};
    new_score().front_window().window().set_frame(frame);
    PaletteView& tools = *GetToolPalette(kMainPalette);
    const auto middle = [&](TMXTOOLID tool) {
        return platform::Point{tools.CellOf(tool).left + 8, tools.CellOf(tool).top + 8};
    };
    const auto factory_order = tools.palette().Order();
    platform::robot::drag(tools, middle(TTID_Selection), middle(TTID_Measure), platform::kShift);
    platform::run_waiting();
    const auto order = tools.palette().Order();
    EXPECT_NE(order, factory_order);
    SaveWinPos(kPageMarginsWindow, {-5, 6, 70, 80});
    SaveProgramOptions();

    program.restart();
    EXPECT_EQ(GetToolPalette(kMainPalette)->palette().Order(), order);
    EXPECT_EQ(new_score().front_window().window().frame().width(), frame.width());
    platform::Rect kept;
    EXPECT_FALSE(LoadWinPos(kMovieWindow, kept));
    EXPECT_TRUE(LoadWinPos(kPageMarginsWindow, kept) && kept.left == -5 && kept.bottom == 80);
}

TEST(SymbolFonts, OpenDocumentsFollowAChangedListOnce) {
    support::Program program;
    ComponentFilesFolder = program.home();
    ComponentFilesFolderEnabled = true;
    new_score();
    const int16_t signs = AddOrvenaFontName("Odd Signs", 1), letters = AddOrvenaFontName("Odd", 1);
    platform::replace_file(program.home() / "SymbolFonts.txt", "Other\r\n  odd SIGNS \r");
    const platform::AlertRecorder told;
    CheckMacSymbolFontFile();
    CheckMacSymbolFontFile();
    EXPECT_EQ(told.alerts.size(), 1);
    EXPECT_TRUE(CharacterSetOf(signs).names_glyphs());
    EXPECT_FALSE(CharacterSetOf(letters).names_glyphs());
}

TEST(Preferences, AFailedSaveIsToldAndKeepsTheOldFile) {
    support::Program program;
    ShowPageMargins = true;
    ASSERT_TRUE(SaveProgramOptions());

    ShowPageMargins = false;
    platform::AlertRecorder told;
    int files_opened = 0;
    for (const platform::FileStep refused : {platform::FileStep::kWrite, platform::FileStep::kOpen}) {
        platform::refuse_file_step = [&](platform::FileStep step, const platform::FilePath&) {
            // Only reading fails: over settings that can't be read nothing is written.
            const bool fails = step == refused && (step != platform::FileStep::kOpen || files_opened++ == 0);
            return fails ? make_error_code(std::errc::permission_denied) : std::error_code();
        };
        EXPECT_FALSE(SaveProgramOptions());
    }
    platform::refuse_file_step = {};
    EXPECT_EQ(told.alerts.size(), 2);
    program.restart();
    EXPECT_TRUE(ShowPageMargins);
}

}  // namespace
