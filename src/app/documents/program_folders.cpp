// The folders that the program knows by their use. What comes with the program lies in its installed data;
// what is written to, in the user's data folder.
#include "app/shell/life/program_options.h"
#include "engine/utility/asks.h"
#include "engine/utility/files/file_names.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/texts.h"
#include "texts/10201-program.h"

namespace {

enum class Home { kInstalled, kUser };

struct StandardFolder {
    EFOLDER kind;
    int32_t name;
    Home home;
    bool home_will_do;  // when the folder is missing
};

constexpr StandardFolder kStandardFolders[] = {
    {kTemplatesFolder, kTemplatesFolderName, Home::kInstalled, false},
    {kLibrariesFolder, kLibrariesFolderName, Home::kInstalled, false},
    {kPlugInsFolder, kPlugInsFolderName, Home::kUser, true},
    {kHelpFolder, kHelpFolderName, Home::kInstalled, false},
    {kFontAnnotationFolder, kFontAnnotationsFolderName, Home::kUser, true},
    {kContextHelpFolder, kContextHelpFolderName, Home::kInstalled, true},
    {kComponentFilesFolder, kComponentsFolderName, Home::kInstalled, true},
    {kDocumentStylesFolder, kDocumentStylesFolderName, Home::kInstalled, false},
};

// The templates lie in a folder for each paper.
int32_t name_of(const StandardFolder& folder) {
    return folder.kind == kTemplatesFolder && PaperIsA4 ? kTemplatesOnA4FolderName : folder.name;
}

// Empty when there is none.
FolderSpec standard_folder(EFOLDER kind) {
    if (kind == kProgramFolder) return platform::installed_data_folder();
    if (kind == kExecutableFolder) return platform::program_folder();
    if (kind == kUserTemporaryFolder) return platform::temporary_folder();
    for (const StandardFolder& standard : kStandardFolders) {
        if (standard.kind != kind) continue;
        const FolderSpec home =
            standard.home == Home::kUser ? platform::data_folder() : platform::installed_data_folder();
        const FolderSpec folder = home / HardGetString(name_of(standard));
        if (VerifyDirectory(folder)) return folder;
        if (standard.home_will_do) return home;
    }
    return {};
}

struct ChosenFolder {
    EFOLDER kind;
    const FolderSpec& path;
    const bool& enabled;
};

const ChosenFolder kChosenFolders[] = {
    {kMusicFolder, MusicFolder, MusicFolderEnabled},
    {kTemplatesFolder, TemplatesFolder, TemplatesFolderEnabled},
    {kLibrariesFolder, LibrariesFolder, LibrariesFolderEnabled},
    {kPlugInsFolder, PlugInsFolder, PlugInsFolderEnabled},
    {kHelpFolder, HelpFolder, HelpFolderEnabled},
    {kUserTemporaryFolder, UserTempFolder, UserTempFolderEnabled},
    {kFontAnnotationFolder, FontAnnotationFolder, FontAnnotationFolderEnabled},
    {kComponentFilesFolder, ComponentFilesFolder, ComponentFilesFolderEnabled},
    {kBackupFolder, BackupFolder, BackupFolderEnabled},
    {kAutoSaveFolder, AutoSaveFolder, AutoSaveFolderEnabled},
    {kDocumentStylesFolder, DocStylesFolder, DocStylesFolderEnabled},
};

// What a person chose in the preferences; empty when none is in use.
FolderSpec chosen_folder(EFOLDER kind) {
    for (const ChosenFolder& chosen : kChosenFolders)
        if (chosen.kind == kind && chosen.enabled) return chosen.path;
    return {};
}

}  // namespace

bool GetInitialFolder(FolderSpec& folder, EFOLDER kind, bool verify) {
    FolderSpec found = chosen_folder(kind);
    if (found.empty() || (verify && !VerifyDirectory(found))) found = standard_folder(kind);
    if (found.empty()) return false;
    folder = found;
    return true;
}
