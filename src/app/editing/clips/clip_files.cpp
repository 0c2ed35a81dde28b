#include "app/editing/clips/clip_files.h"

#include <filesystem>

#include "app/shell/life/start_up.h"
#include "engine/utility/exceptions.h"

namespace {

const StartUpStep kClipFiles(
    Stage::kEngine,
    [] {
        if (!InitClipFile())
            throw KCNumericException("No file for copied music could be made.", kFileNotCreated);
    },
    KillClipFile);

}  // namespace

ORVENA_ERROR CreateClipFile(LIBFILE& file) {
    using std::filesystem::perms;
    file = LIBFILE();
    if (const ORVENA_ERROR error = file.CreateOrvenaTempFile()) return error;
    std::error_code refused;
    std::filesystem::permissions(file.GetFullPath(), perms::owner_read | perms::owner_write, refused);
    return refused ? kFileNotCreated : 0;
}

bool InitClipFile() { return !CreateClipFile(TamsorClipBoardFile) && !CreateClipFile(TamsorDragClipFile); }

void KillClipFile() {
    for (const bool drag : {false, true}) {
        ClipFile(drag).DeleteOrvenaFile();
        ClipFile(drag) = LIBFILE();
    }
}

bool IsClipFileEmpty() {
    std::error_code missing;
    return std::filesystem::file_size(TamsorClipBoardFile.GetFullPath(), missing) == 0 || missing;
}
