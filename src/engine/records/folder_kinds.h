#pragma once

#include <cstdint>

// The folders that the program knows by their use; a person can choose most of them in the preferences.
enum EFOLDER : int32_t {
    kProgramFolder = -2,
    kExecutableFolder = -1,
    kMusicFolder = 0,
    kTemplatesFolder = 1,
    kLibrariesFolder = 2,
    kPlugInsFolder = 3,
    kHelpFolder = 4,
    kUserTemporaryFolder = 5,
    kFontAnnotationFolder = 6,
    kContextHelpFolder = 7,
    kComponentFilesFolder = 8,
    kBackupFolder = 9,
    kAutoSaveFolder = 10,
    kDocumentStylesFolder = 11,
};
