#include "app/shell/life/program_options.h"

#include "app/shell/life/preferences.h"
#include "engine/layout/passes/names.h"

namespace {

const Preferences kStoredProgramOptions{
    Preference(14, SavePrefsAtQuit).in_block(kQuitBlock),
    Preference(16, UserTempFolderEnabled).in_block(kQuitBlock),
    Preference(324, ShowPageMargins),
    Preference(326, ShowRulersOnCreate),
    Preference(328, ShowMessageBarOnCreate),
    Preference(342, AutoClosePalettes),
    Preference(356, MakeBackupAtSave),
    Preference(358, LibrariesFolderEnabled),
    Preference(360, MusicFolderEnabled),
    Preference(362, gAutoConstrain),
    Preference(364, gPixelNudgeAmount).wide(),
    Preference(436, ShowDefaultStaffNames),
    Preference(438, ShowDefaultGroupNames),
    Preference(450, NewWindowViewPercent).within(5, 1000),
    Preference(452, NewWindowScrollView),
    Preference(454, ShowToolMenu),
    Preference(466, PlugInsFolderEnabled),
    Preference(468, HelpFolderEnabled),
    Preference(478, ShowSystemLocks),
    Preference(480, TemplatesFolderEnabled),
    Preference(
        508, TamsorStartupAction, [] { return TamsorStartupAction; },
        [](StartupAction action) { TamsorStartupAction = std::min(action, kStartWithNothing); })
        .within(kStartWithSetupWizard, kStartWithNothing + 1),
    Preference(544, g_bAutoCloseSimpleEntryPalette),
    Preference(546, g_bShowSimpleEntryRests),
    Preference(632, FontAnnotationFolderEnabled),
    Preference(730, AutoSaveFolderEnabled),
    Preference(732, BackupFolderEnabled),
    Preference(734, ComponentFilesFolderEnabled),
    Preference(916, DocStylesFolderEnabled),
};

const PreferenceBlocks kFolders{
    PathBlock(260, UserTempFolder),       PathBlock(261, AutoSaveFolder),
    PathBlock(273, BackupFolder),         PathBlock(274, LibrariesFolder),
    PathBlock(275, MusicFolder),          PathBlock(278, PlugInsFolder),
    PathBlock(279, HelpFolder),           PathBlock(280, TemplatesFolder),
    PathBlock(285, FontAnnotationFolder), PathBlock(288, ComponentFilesFolder),
    PathBlock(293, DocStylesFolder),
};

}  // namespace
