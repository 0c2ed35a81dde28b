// Plug-ins ask where the program's files lie.
#include "app/documents/opening.h"
#include "app/plugins/call_context.h"
#include "app/plugins/documents/paths.h"
#include "app/plugins/host_table.h"
#include "engine/utility/asks.h"
#include "engine/utility/files/file_object.h"
#include "platform/files/shared_library.h"

namespace {

// Empty for a kind that isn't known.
platform::FilePath path_of_kind(int16_t kind) {
    constexpr int16_t kDefaultFile = 1, kFirstFolder = 2, kProgram = 13;
    constexpr EFOLDER kFolders[] = {kHelpFolder,           kContextHelpFolder,    kMusicFolder,
                                    kLibrariesFolder,      kBackupFolder,         kAutoSaveFolder,
                                    kPlugInsFolder,        kTemplatesFolder,      kUserTemporaryFolder,
                                    kFontAnnotationFolder, kComponentFilesFolder, kProgramFolder,
                                    kDocumentStylesFolder};
    if (kind == kProgram) return platform::program_file();
    if (kind == kDefaultFile) {
        ORVENAFILE file;
        GetDefaultFile(file);
        return file.GetFullPath();
    }
    if (kind < kFirstFolder || size_t(kind - kFirstFolder) >= std::size(kFolders)) return {};
    FolderSpec folder = platform::program_folder();
    GetInitialFolder(folder, kFolders[kind - kFirstFolder], false);
    return folder;
}

}  // namespace

int32_t PX_GetTamsorPathMac(int16_t kind, char* path) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        const platform::FilePath found = path_of_kind(kind);
        return int32_t(path && !found.empty() && put_path(path, found));
    });
}

const HostCalls kFolderCalls([](TamsorFuncs& table) { table.PX_GetTamsorPathMac = PX_GetTamsorPathMac; });
