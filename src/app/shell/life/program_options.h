#pragma once

#include <cstdint>

#include "platform/files/files.h"

// The general settings of the shell, with their defaults. All are stored; program_options.cpp says where.

// Start and end.
enum StartupAction : int32_t {
    kStartWithSetupWizard = 0,
    kStartWithDefaultDocument = 1,
    kStartWithTemplate = 2,
    kStartWithOpenDialog = 3,
    kStartWithNothing = 4,
};
inline StartupAction TamsorStartupAction = kStartWithSetupWizard;
inline bool SavePrefsAtQuit = true;

// Saving.
inline bool MakeBackupAtSave = true;

// New windows.
inline int16_t NewWindowViewPercent = 150;  // at 100 a line of the staff is hard to hit
inline bool NewWindowScrollView = false;
inline bool ShowRulersOnCreate = false;
inline bool ShowMessageBarOnCreate = true;

// What the view of the music shows.
inline bool ShowPageMargins = false;
inline bool ShowSystemLocks = false;

// Tools and palettes.
inline bool ShowToolMenu = true;
inline bool AutoClosePalettes = false;
inline bool g_bAutoCloseSimpleEntryPalette = false;
inline bool g_bShowSimpleEntryRests = false;
inline bool gAutoConstrain = false;
inline int32_t gPixelNudgeAmount = 64;  // OFIX

// Folders that a person has chosen: each is used while its switch is on. Empty: none was chosen.
inline FolderSpec UserTempFolder, AutoSaveFolder, BackupFolder, LibrariesFolder, MusicFolder, PlugInsFolder,
    HelpFolder, TemplatesFolder, FontAnnotationFolder, ComponentFilesFolder, DocStylesFolder;
inline bool UserTempFolderEnabled, AutoSaveFolderEnabled, BackupFolderEnabled, LibrariesFolderEnabled,
    MusicFolderEnabled, PlugInsFolderEnabled, HelpFolderEnabled, TemplatesFolderEnabled,
    FontAnnotationFolderEnabled, ComponentFilesFolderEnabled, DocStylesFolderEnabled;
